/*
 * Offers buttons that change several records at once, either with a fixed change or with one that
 * the user fills in. For a manual rule the client asks for the changeable fields and their ways of
 * change, then for the input cell of the chosen field, and sends both back with the record ids.
 * Both kinds of rule end in changeAll, which checks the new values through acceptUpdate before it
 * writes.
 */
import type { BatchUpdateFields, QuickButton } from '../../src/services/universal/trade.ts'
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { formCell, pickLists } from '../engine/layout.ts'
import type { Field } from '../engine/model.ts'
import { fieldFinder, findRecord, openEntity, visibleRecords, writes } from '../engine/rights.ts'
import { stored, type Values } from '../engine/values.ts'
import { updateRecord } from '../engine/writing.ts'
import type { User } from '../organisation/people.ts'
import { acceptUpdate } from './records.ts'

interface Rule {
  id: string
  name: string
  entity: string
  /** What the rule writes into a record; a manual one starts with a field, and the user says the rest. */
  change?: (record: Values) => Values
  field?: string
}

const week = 7 * 24 * 3_600_000

/**
 * A change is a function so that dates are worked out when the rule runs. The week of the rule
 * later is counted from now, not from the date already in the record.
 */
const rules: Rule[] = [
  { id: 'called', name: '已回访', entity: 'Account', change: () => ({ c__xiacigenjin: '' }) },
  {
    id: 'later', name: '推迟一周', entity: 'Account', change: () => ({ c__xiacigenjin: stored(new Date(Date.now() + week), 5) }),
  },
  { id: 'important', name: '设为重点客户', entity: 'Account', change: () => ({ c__kehujibie: '1' }) },
  { id: 'stage', name: '修改跟进阶段', entity: 'Account', field: 'c__genjinjieduan' },
  { id: 'notes', name: '修改备注', entity: 'Account', field: 'description' },
]

/** Rules that change several records at once. */
export const batchRules: Endpoints = {
  'GET /gw/batchupdateRule/getBatchUpdateRuleButtons': ({ query, user }): QuickButton[] => {
    const entity = openEntity(user, demand(query, 'entityName'))
    // isManual is sent as the text true or false, and is true for a rule without a change.
    return rules.filter(rule => rule.entity === entity.name).map(({ id, name, change }) =>
      ({ id, name, isManual: String(!change), isSystemRule: false, destEntity: entity.name }))
  },

  'GET /gw/batchupdateRule/getBatchUpdateRuleExecuteData': ({ query, user }): BatchUpdateFields => {
    const { field, entity } = ruleIn(query, 'ruleId')
    // Leaves out fields that the user may not write and types that have no way of change.
    const fields = [...openEntity(user, entity).fields.values()].filter(each => writes(user, each) && modificationsOf(each))
    return {
      allField: fields.map(each =>
        ({ name: each.name, label: each.label, type: each.type, modificationType: modificationsOf(each)! })),
      relationField: field ?? '',
    }
  },

  'POST /gw/batchupdateRule/batchUpdateRuleGetFieldByName': ({ body, user }) => {
    const entity = openEntity(user, demand(body, 'entity'))
    const field = fieldFinder(user, entity)(demand(body, 'field'))
    const options = pickLists(entity).find(({ fieldName }) => fieldName === field.name)?.options
    // The reply is JSON text with its quotes written as entities, so {"a":1} leaves as
    // {&quot;a&quot;:1} and has to be decoded before parsing. For a field without a pick list,
    // stringify drops the undefined options.
    return JSON.stringify({ ...formCell(user, entity, field), options }).replaceAll('"', '&quot;')
  },

  /** The records that a reference may take. */
  'GET /gw/customizedSystemCtrl/getQueryRefEntityData': ({ query, user }) => {
    const { to } = fieldFinder(user, openEntity(user, demand(query, 'entity')))(demand(query, 'field'))
    const target = openEntity(user, to ?? '')
    return visibleRecords(user, target).slice(0, 100).map(record => ({ id: record[target.id], name: record[target.nameField] }))
  },

  'POST /gw/batchupdateRule/batchUpdateRuleExecute': ({ body, user }) => {
    const { name, change } = ruleIn(body, 'id')
    if (!change) throw new Refusal(`规则“${name}”需要先填写内容`)
    changeAll(user, demand(body, 'entityIds'), change)
  },

  'POST /gw/batchupdateRule/batchUpdateRuleIsManualExecute': ({ body, user }) => {
    const { entity } = ruleIn(body, 'id')
    const field = fieldFinder(user, openEntity(user, entity))(demand(body, 'field'))
    const modify = modifications[demand(body, 'type')]
    // The code must have a function and also be allowed for this field: 11 exists, yet it is
    // refused for a date, and 2 is refused for a required field.
    if (!modify || !modificationsOf(field)?.[String(body.type)]) throw new Refusal(`${field.label}不能这样修改`)
    const input = { content: String(body.content ?? ''), replacement: String(body.replaceContent ?? ''), field }
    // The change is worked out from each record's own value, and a missing value counts as empty
    // text.
    changeAll(user, demand(body, 'entityIds'), record => ({ [field.name]: modify(record[field.name] ?? '', input) }))
  },
}

function ruleIn(args: Arguments<unknown>, key: string): Rule {
  const id = demand(args, key)
  const rule = rules.find(each => each.id === id)
  if (!rule) throw new Refusal(`没有批量规则 ${id}`)
  return rule
}

interface Input {
  content: string
  replacement: string
  field: Field
}

/**
 * The keys are the codes that modificationsOf offers; a new way of change needs an entry in both
 * places.
 */
const modifications: Record<string, (value: string, input: Input) => string> = {
  1: (_value, { content }) => content,
  2: () => '',
  8: (_value, { field }) => stored(new Date(), field.length),
  9: (_value, { content }) => content,
  // Empty search text leaves the value alone, because replaceAll would put the replacement around
  // every sign: ab with - would become -a-b-.
  11: (value, { content, replacement }) => content ? value.replaceAll(content, replacement) : value,
}

/** The ways in which a field may be changed, by their codes; pictures, files and documents have none. */
function modificationsOf({ type, req }: Field): Record<string, string> | undefined {
  if (['picture', 'attachment', 'docComponent', 'barcode', 'queryAssignment'].includes(type)) return undefined
  // A required field does not get the choice to be emptied.
  const empty: Record<string, string> = req ? {} : { 2: '置空' }
  if (type === 'date' || type === 'datetime') return { 8: '当前时间', 9: '指定时间', ...empty }
  return { 1: '修改为', ...empty, ...type.startsWith('text') && { 11: '替换' } }
}

/** Changes all of the records or none. */
function changeAll(user: User, ids: string, change: (record: Values) => Values) {
  // New values for the whole list are worked out first, so if the third of five records is
  // refused, the first two have not been written yet.
  const changes = ids.split(',').map(id => {
    const { entity, record } = findRecord(user, id)
    return { entity, id, values: acceptUpdate(user, entity, id, change(record)) }
  })
  for (const { entity, id, values } of changes) updateRecord(user, entity, id, values)
}

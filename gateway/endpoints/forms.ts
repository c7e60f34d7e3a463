import type { DynamicScript, LayoutRule, MappingEntry, RuleAction } from '../../src/services/universal/forms.ts'
import { demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { cascadeOf, type Chosen, linesFrom, mappingOf } from '../engine/choices.ts'
import type { Entity, Rule } from '../engine/model.ts'
import { isTradeDocument } from '../engine/movements.ts'
import { recordOf } from '../engine/records.ts'
import { fieldFinder, openEntity } from '../engine/rights.ts'
import { filtersOf, firingRules } from '../engine/rules.ts'
import { entityNamed } from '../entities/index.ts'

/** What a form does while it is filled in: its rules, its scripts, and what chosen records bring along. */
export const forms: Endpoints = {
  'GET /gw/layoutRules/query': call => {
    const { rules = [] } = layoutEntity(call)
    const type = call.query.type ?? ''
    return rules.map(layoutRule).filter(rule => !type || rule.type === Number(type) || rule.type === 2)
  },

  'POST /gw/layoutRules/verify': call => {
    const entity = layoutEntity(call)
    const type = Number(demand(call.query, 'type'))
    const values = Object.fromEntries(Object.entries(call.body).map(([name, value]) => [name, String(value ?? '')]))
    return firingRules(call.user.oid, entity, values)
      .filter(rule => rule.type === type || rule.type === 2)
      .map(rule => ruleId(entity.rules!.indexOf(rule)))
  },

  'POST /gw/dynamicScript/query': ({ query, user }) => ({
    masterModels: scriptsOf(openEntity(user, demand(query, 'masterEntity'))),
    detailModels: query.detailEntity ? scriptsOf(openEntity(user, query.detailEntity)) : [],
  }),

  'GET /gw/entity/GetEntityCascade': call => cascadeOf(chosen(call)),

  /** In documents of the older inventory, a chosen record brings its lines in the same answer. */
  'GET /gw/entity/GetEntityFieldMappingManager': call => {
    demandAction(call)
    const choice = chosen(call)
    const details = isTradeDocument(choice.entity) ? linesFor(choice) : []
    return [
      ...mappingOf(choice),
      ...details.length ? [{ destName: choice.entity.lines!.entity, destValue: '', destLabel: '', details }] : [],
    ]
  },

  /** All that a record means for a form that starts with it; the record itself comes first. */
  'GET /gw/entity/initEntityMainData': call => {
    const choice = chosen(call)
    const { entity, field, id } = choice
    const { value, cascade } = cascadeOf(choice)
    // What the form has to ask for itself comes without a value.
    const isTold = cascade.every(({ result }) => result)
    const start = {
      destName: field.name,
      destValue: isTold ? id : '',
      destLabel: isTold ? value : '',
      cascade: cascade.map(entry => entry.result ? entry : { ...entry, lookupLevel: 1 }),
    }
    const entries = [start, ...mappingOf(choice).map(entry => withCascade(choice, entity, entry))]
    return {
      data: byName(entries),
      hasDetailEntity: Boolean(entity.choices?.[field.name]?.fillsLines),
    }
  },

  'GET /gw/entity/initEntityDetailData': call => {
    demandAction(call)
    return linesFor(chosen(call)).map(byName)
  },
}

/** The lines that the chosen record brings along, with what follows from their references. */
const linesFor = (choice: Chosen) => linesFrom(choice).map(line =>
  line.map(entry => withCascade(choice, entityNamed(choice.entity.lines!.entity), entry)))

const byName = (entries: MappingEntry[]) => Object.fromEntries(entries.map(entry => [entry.destName, entry]))

/** The answer for a reference that was filled says what follows from it. */
function withCascade({ user }: Chosen, entity: Entity, entry: MappingEntry): MappingEntry {
  const field = entity.fields.get(entry.destName)!
  return field.to && entry.destValue
    ? { ...entry, cascade: cascadeOf({ user, entity, field, id: entry.destValue }) }
    : entry
}

function chosen({ query, user }: UserCall): Chosen {
  const entity = openEntity(user, demand(query, 'entity'))
  const field = fieldFinder(user, entity)(demand(query, 'fieldName'))
  if (!field.to) throw new Refusal(`${field.label}不是引用字段`)
  const id = demand(query, 'id')
  recordOf(user.oid, entityNamed(field.to), id)
  return { user, entity, field, id }
}

function demandAction({ query }: UserCall) {
  const action = demand(query, 'actionType')
  if (action !== 'create' && action !== 'update') throw new Refusal(`不支持的操作 ${action}`)
}

/** Layouts are called after their entity. */
const layoutEntity = ({ query, user }: UserCall) => openEntity(user, demand(query, 'layoutId').replace(/^\w+?-/, ''))

const ruleId = (index: number) => `rule-${index + 1}`

function layoutRule({ type, when, error, ...effects }: Rule, index: number): LayoutRule {
  const actions = Object.entries(effects).map(([effect, names]) =>
    ({ type: effect as RuleAction['type'], impactFields: names.split(' ') }))
  return {
    layoutRuleId: ruleId(index),
    type,
    conditions: { type: 'AND', filters: filtersOf(when) },
    actions: [...error ? [{ type: 'error' as const, additionalContent: { errorMessage: error } }] : [], ...actions],
  }
}

const scriptsOf = ({ name: entity, fields }: Entity): DynamicScript[] => [...fields.values()].flatMap(({ name, script }) =>
  script ? [{ dynamicScriptId: `${entity}.${name}`, triggerType: script.on, scriptContent: script.text }] : [])

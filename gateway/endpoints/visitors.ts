/*
 * Answers people without an account who opened something that a colleague shared. A call looks for
 * a grant, which joins a shared form with its record and that colleague, and tests whether it fits
 * the question; the usual handler then runs with the colleague's rights. Because those rights can
 * reach further than the form, fields are checked before the handler runs or cut from its answer.
 * What visitors submit is noted in entries, through which they later reach their own records by
 * openId.
 */
import type { MappingEntry } from '../../src/services/universal/forms.ts'
import { type Call, demand, type Endpoint, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { outerLayout, namesIn } from '../engine/outerLayout.ts'
import { pickerFields } from '../engine/layout.ts'
import { entries, type Grant, grantFor, grantsFor, submissionsOf, type Visitor } from '../engine/outerShares.ts'
import { isPaid, payableBy, payButton, placeOrder } from '../engine/payments.ts'
import { updateRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import { type OuterForm, outerFormNamed } from '../organisation/outerForms.ts'
import { files } from './files.ts'
import { forms } from './forms.ts'
import { lists } from './lists.ts'
import { metadata } from './metadata.ts'
import { recordData } from './recordData.ts'
import { records } from './records.ts'
import { trees } from './trees.ts'

/** A call by somebody without an account, who opened what a colleague shared. */
export interface VisitorCall extends Call { visitor: Visitor }

interface Condition { fieldName: string; operator: string; value: string }

/**
 * Forms of type share or pay do not count, so the calls that help with filling in are closed to
 * them.
 */
const isFilledIn = ({ form }: Grant) => form.formtype === 'add' || form.formtype === 'edit'

/** Answers with the rights of the colleague who shared the form. */
const as = ({ user }: Grant, call: VisitorCall): UserCall => ({ ...call, user, token: '' })

/**
 * An entity for which the form has no names fails even when the list asked for is empty, where
 * every() alone would answer true.
 */
const hasFields = (form: OuterForm, entity: string, names: string[]) => {
  const known = namesIn(form, entity)
  return known.length > 0 && names.every(name => known.includes(name))
}

/** What a link needs to know of its form. */
const kindOfForm = ['entityName', 'formtype', 'layouttype', 'operationtype']

/**
 * This, fieldAsked and isFilledIn are read while visitors is being built, so they must stay above
 * it.
 */
const fieldsAsked = ({ query }: Call) => demand(query, 'fields').split(',')
const fieldAsked = ({ query }: Call) => [demand(query, 'fieldName')]

/** What visitors may ask for belongs to a form that is shared with them, and to the record that it is shared for. */
export const visitors: Endpoints<VisitorCall> = {
  'GET /gw/entity/GetEntityLayout': call => {
    const [entity, type] = [demand(call.query, 'entity'), demand(call.query, 'type')]
    const isAsked = (form?: OuterForm) => form?.entity === entity && form.layouttype === type
    const grant = grantFor(call.visitor, ({ form }) => isAsked(form) || isAsked(outerFormNamed(form.leadsTo?.form ?? '')))
    // When the shared form itself does not fit, the test above was passed by the form it leads to,
    // so leadsTo is there.
    return outerLayout(grant.user, isAsked(grant.form) ? grant.form : outerFormNamed(grant.form.leadsTo!.form)!)
  },

  'GET /gw/share/GetShareEntityByToken': ({ visitor }) => {
    const { form, entityId } = grantFor(visitor, () => visitor.isCard)
    const { name, label, nameField, lines } = entityNamed(form.entity)
    return {
      entityName: name,
      entityId,
      entityLabel: label,
      detailEntityName: lines?.entity ?? '',
      detailEntityLabel: lines ? entityNamed(lines.entity).label : '',
      nameField,
    }
  },

  /** The records of a list that belong to the shared one, and its lines; and what kind of form a link leads to. */
  'POST /gw/entity/adv-queryZn': call => {
    const entity = demand(call.query, 'entity')
    const names = demand(call.query, 'fields').split(',')
    const [asked, ...others] = call.body.filters as Condition[] | undefined ?? []
    // Exactly one condition with = is accepted, because the test below compares a single field and
    // value; a call without filters is refused as well.
    if (!asked || others.length || asked.operator !== '=') throw new Refusal('您没有权限查看')
    // Two questions pass: what kind of form the shared one is, or the records of the list it leads
    // to, tied to the shared record.
    const grant = grantFor(call.visitor, ({ form, entityId }) => {
      if (entity === 'OuterForm') return asked.fieldName === 'outerformId' && asked.value === form.id && names.every(name => kindOfForm.includes(name))
      const list = outerFormNamed(form.leadsTo?.form ?? '')
      if (!list || asked.value !== entityId || !hasFields(list, entity, names)) return false
      const { lines } = entityNamed(list.entity)
      // Lines are tied by their reference to the document, other records by the column that the
      // form names.
      return asked.fieldName === (entity === lines?.entity ? lines.reference : form.leadsTo!.column)
    })
    // The body is built anew from the checked condition, so nothing else that was sent in it
    // reaches the handler.
    return lists['POST /gw/entity/adv-queryZn']!(as(grant, { ...call, body: { type: 'AND', filters: [asked] } }))
  },

  'GET /gw/genericEntity/GetEntityDataV2': call => {
    const [entity, id] = [demand(call.query, 'entity'), demand(call.query, 'entityId')]
    const openId = call.query.openId ?? ''
    // A record can be reached through several grants, as the shared one or as the visitor's own
    // entry.
    const grants = grantsFor(call.visitor, ({ form, entityId }) =>
      isOwnForm(call, form) && form.entity === entity && (id === entityId || !!entryOf(openId, form, id)))
    // The fields of all these forms add up, though the record is read with the rights of the first
    // grant's colleague.
    const namesOf = (name: string) => grants.flatMap(({ form }) => namesIn(form, name))
    const record = recordData['GET /gw/genericEntity/GetEntityDataV2']!(as(grants[0], call)) as {
      entityMessage: { fieldName: string }[]; nameField: string; idFieldName: string; detail: { detailMessages: { fieldName: string }[][] }
    }
    const { lines } = entityNamed(entity)
    // The name field stays even if no form shows it, and so does the id of each line below.
    const names = [record.nameField, ...namesOf(entity)]
    const lineNames = lines ? [entityNamed(lines.entity).id, ...namesOf(lines.entity)] : []
    return {
      nameField: record.nameField,
      idFieldName: record.idFieldName,
      entityMessage: record.entityMessage.filter(({ fieldName }) => names.includes(fieldName)),
      detail: { detailMessages: record.detail.detailMessages.map(line => line.filter(({ fieldName }) => lineNames.includes(fieldName))) },
    }
  },

  'GET /gw/share/GetShareFormLogByOpenId': ({ query, visitor }) => {
    // Without a form id any grant fits; with one, the record must match too, except for a form of
    // type add.
    const grant = grantFor(visitor, fitsForm(query.formId, query.entityId))
    return submissionsOf(query.openId, grant.form)
  },

  'POST /gw/share/ShareReadingLogAdd': ({ query, visitor }) => {
    const { share } = grantFor(visitor, fitsForm(query.formId, query.entityId))
    // A grant without a share records nothing. New readers go first, and the sv locale writes
    // times like 2024-05-31 14:05:09.
    share?.readers.unshift({ wxName: query.wxName || '微信用户', readTime: new Date().toLocaleString('sv') })
  },

  'POST /gw/system/GetSystemInfo': () => ({ appId: 'img' }),

  'GET /gw/metadata/picklist': ofFields(metadata['GET /gw/metadata/picklist']!, fieldsAsked),
  'GET /gw/metadata/multi': ofFields(metadata['GET /gw/metadata/multi']!, fieldsAsked),
  'GET /gw/entity/GetEntityLookUpSearch': ofFields(offer, fieldAsked, isFilledIn),
  'GET /gw/entity/GetEntityCascade': ofFields(forms['GET /gw/entity/GetEntityCascade']!, fieldAsked, isFilledIn),
  /** A record brings only what the form shows. */
  'GET /gw/entity/GetEntityFieldMappingManager': call => {
    const entity = demand(call.query, 'entity')
    const grant = grantFor(call.visitor, each => isFilledIn(each) && hasFields(each.form, entity, fieldAsked(call)))
    const entries = forms['GET /gw/entity/GetEntityFieldMappingManager']!(as(grant, call)) as MappingEntry[]
    return entries.filter(({ destName }) => namesIn(grant.form, entity).includes(destName))
  },

  'GET /gw/area/root': forFilling(trees['GET /gw/area/root']!),
  'GET /gw/area/subarea': forFilling(trees['GET /gw/area/subarea']!),
  'GET /gw/subject/data': forFilling(trees['GET /gw/subject/data']!),
  'POST /gw/file/upload-direct': forFilling(files['POST /gw/file/upload-direct']!),

  'POST /gw/customentity/add': call => {
    const entity = demand(call.query, 'entity')
    return enter(call, entity, grant => {
      demandFields(grant.form, entity, call.body)
      // The visitor's values come last and win over the defaults. Only the sent body is checked,
      // since defaults may belong to fields that the form does not show.
      return records['POST /gw/customentity/add']!(as(grant, { ...call, body: { ...startOf(entity), ...call.body } }))
    })
  },

  'POST /gw/entity/addWithDetail': call => {
    const entity = demand(call.query, 'entityName')
    return enter(call, entity, grant => {
      demandShown(call, grant, entity)
      return records['POST /gw/entity/addWithDetail']!(as(grant, call))
    })
  },

  'POST /gw/customentity/update': call => {
    const [entity, id] = [demand(call.query, 'entity'), demand(call.query, 'record_id')]
    const grant = changing(call, entity, id)
    const { notes, value } = payButton(grant.form) ?? {}
    // Matches only a body with this one field, which reports a payment. It must come before
    // demandFields, which refuses everything on a form of type pay.
    if (notes && Object.keys(call.body).join() === notes) {
      if (call.body[notes] !== value || !isPaid(id)) throw new Refusal('订单尚未支付')
      updateRecord(grant.user, entityNamed(entity), id, { [notes]: value! })
      return { record_id: id }
    }
    demandFields(grant.form, entity, call.body)
    return records['POST /gw/customentity/update']!(as(grant, call))
  },

  'POST /gw/entity/updateWithDetail': call => {
    const [entity, id] = [demand(call.query, 'entityName'), demand(call.query, 'record_id')]
    // A form of type share opens only the visitor's own entries; other types also open the record
    // they were shared for.
    const grant = changing(call, entity, id)
    demandShown(call, grant, entity)
    return records['POST /gw/entity/updateWithDetail']!(as(grant, call))
  },

  'POST /gw/wxPay/unifiedOrder': ({ body, visitor }) => placeOrder(visitor.user, payableBy(visitor, demand(body, 'openId')), body),
}

/** A link names its form and record in what it asks; the token of a card does that by itself. */
const fitsForm = (formId = '', entityId = '') => ({ form, entityId: shared }: Grant) =>
  !formId || form.id === formId && (shared === entityId || form.formtype === 'add')

const isOwnForm = ({ query }: VisitorCall, form: OuterForm) => !query.formId || query.formId === form.id

/** What a colleague's form has filled in already, and people outside do not see. */
const startOf = (entity: string) => Object.fromEntries([...entityNamed(entity).fields.values()]
  .flatMap(({ name, req, defaultValue }) => req && defaultValue ? [[name, defaultValue]] : []))

/**
 * Forms are compared as objects, so an entry fits only the very form object that it was stored
 * with.
 */
const entryOf = (openId: string, form: OuterForm, recordId: string) =>
  entries().find(entry => entry.openId === openId && entry.form === form && entry.recordId === recordId)

/** Visitors change the record that was shared for that, and what they entered themselves. */
const changing = (call: VisitorCall, entity: string, id: string) => grantFor(call.visitor, ({ form, entityId }) =>
  isOwnForm(call, form) && form.entity === entity && (form.formtype !== 'share' && entityId === id || !!entryOf(call.query.openId ?? '', form, id)))

/** Stores what somebody outside entered: once, unless their form lets them correct it. */
function enter(call: VisitorCall, entity: string, add: (grant: Grant) => unknown) {
  const grant = grantFor(call.visitor, ({ form }) => form.formtype === 'add' && form.entity === entity && isOwnForm(call, form))
  const openId = demand(call.query, 'openId')
  // With operationtype 2 the same openId may submit again; otherwise the first entry blocks the
  // second.
  if (grant.form.operationtype !== '2' && entries().some(each => each.form === grant.form && each.openId === openId)) {
    throw new Refusal('您已提交过')
  }
  const saved = add(grant) as { record_id: string }
  const { pay, fee } = payButton(grant.form) ?? {}
  // The fee comes from the form's button and replaces whatever was sent in that field.
  if (pay && fee) updateRecord(grant.user, entityNamed(entity), saved.record_id, { [pay]: fee })
  // Noted only after saving, so a refused attempt does not count as a submission. From here on the
  // visitor can read and change the record through entryOf.
  entries().unshift({ id: crypto.randomUUID(), openId, form: grant.form, recordId: saved.record_id })
  return saved
}

/** A document holds no more than its form shows. */
function demandShown({ body }: VisitorCall, { form }: Grant, entity: string) {
  const { entityData = {}, detailData = [] } = body as { entityData?: object; detailData?: { id?: string }[] }
  demandFields(form, entity, entityData)
  // The id of a line is not checked as a field of the form, so it is taken out first. The entity's
  // lines are looked up only inside the loop, so one that has none passes as long as no lines are
  // sent.
  for (const { id: _id, ...line } of detailData) demandFields(form, entityNamed(entity).lines!.entity, line)
}

function demandFields(form: OuterForm, entity: string, given: object) {
  if (form.formtype === 'pay') throw new Refusal('您没有权限修改')
  const stranger = Object.keys(given).find(name => !namesIn(form, entity).includes(name))
  if (stranger) throw new Refusal(`${form.name}没有字段 ${stranger}`)
}

/** The records that a reference offers, with what pickers show of them: nobody searches by anything else. */
function offer(call: UserCall) {
  const known = [entityNamed(demand(call.query, 'to')).id, ...pickerFields(entityNamed(demand(call.query, 'to'))).split(',')]
  const stranger = demand(call.query, 'showFields').split(',').find(name => !known.includes(name))
  // A condition would let the caller narrow the offer by fields that are not shown.
  if (stranger || call.query.condition) throw new Refusal('您没有权限查看')
  const found = lists['GET /gw/entity/GetEntityLookUpSearch']!(call) as { data: { _fields: { _fieldValue: string }[] }[] }
  if (call.query.to !== 'Account') return found
  // Who else is a customer is nobody's business: they are found by their whole name.
  const data = found.data.filter(({ _fields }) => _fields.some(({ _fieldValue }) => _fieldValue === call.query.queryValue))
  // The length is counted again after the filter, so that it says nothing about customers left
  // out.
  return { data, totalLength: data.length }
}

/** Questions about fields that a shared form has. */
function ofFields(ask: Endpoint, names: (call: VisitorCall) => string[], fits: (grant: Grant) => boolean = () => true): Endpoint<VisitorCall> {
  return call => {
    const entity = demand(call.query, 'entity')
    // All names must belong to one form: fields from two grants do not add up here.
    return ask(as(grantFor(call.visitor, grant => fits(grant) && hasFields(grant.form, entity, names(call))), call))
  }
}

/**
 * Must stay a function declaration, like ofFields and offer: visitors uses them while the module
 * loads, before these lines are reached.
 */
function forFilling(ask: Endpoint): Endpoint<VisitorCall> {
  return call => ask(as(grantFor(call.visitor, isFilledIn), call))
}

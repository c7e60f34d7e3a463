/*
 * Serves the guided steps that a record goes through: lists them with their state, describes the
 * form of one, and carries one out. Tables keyed by entity name and step id supply the fields, the
 * test for being finished and the save. The endpoints look up the record for the calling user
 * first; a step then edits that record or makes another one that starts with values of it.
 * Progress is not stored here: it is worked out from the record's values on each request, so a
 * step moves on only when those values change.
 */
import type { WorkflowStep, WorkflowStepData } from '../../src/services/universal/approval.ts'
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { lineLayout, shortLayout } from '../engine/layout.ts'
import type { Entity } from '../engine/model.ts'
import { isCancelled } from '../engine/movements.ts'
import { linesOf, shown } from '../engine/records.ts'
import { findRecord, type Found, visibleRecords } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { fieldsOf } from './recordData.ts'
import { add, saveDocument, update } from './records.ts'

interface Step {
  name: string
  /**
   * Names separated by spaces. They belong to the entity that the step saves: the one in
   * `creates`, else the record's own.
   */
  fields: string
  /** The kind of record that it makes, and the fields in which that starts with values of this one; else the step edits this one. */
  creates?: { entity: string; starts: Record<string, string> }
  /** It is carried out with one tap. */
  isQuick?: boolean
  /**
   * Judged from the record that the workflow is about, for a creating step too, not from the
   * record that it made.
   */
  isFinished(record: Values): boolean
  /**
   * Gets the record that the workflow is about, also when it makes another one; dealWorkFlow sends
   * the result as record_id. Both callers test isFinished first, so the empty save of `done` is
   * never reached.
   */
  save(call: UserCall, found: Found): string
}

/** Whatever has such a record, has this step behind it. */
const done: Pick<Step, 'isFinished' | 'save'> = { isFinished: () => true, save: () => '' }

/**
 * Builds a test on the status: hasStatus('2', '3', '4') holds for an order with any one of the
 * three. An order without a status passes none.
 */
const hasStatus = (...statuses: string[]) => (order: Values) => statuses.includes(order.c__dingdanzhuangtai!)

const orderFields = 'accountId orderDate c__jiaohuoriqi c__jiesuanfangshi c__youhui description owningUser'

/**
 * GetStep lists the steps in the order in which they are written here, and their keys are the
 * flowStepId by which stepOf finds them again.
 */
const orderSteps: Record<string, Step> = {
  enter: {
    name: '录入订单',
    fields: orderFields,
    ...done,
  },
  confirm: {
    name: '确认订单',
    fields: orderFields,
    isFinished: hasStatus('2', '3', '4'),
    // The status is laid over what the form sent, so the form cannot set another one. The id at
    // the end names the order that is saved.
    save: ({ body, user }, { entity, record }) =>
      saveDocument(user, entity, documentOf(body, { c__dingdanzhuangtai: '2' }), record.orderId),
  },
  pay: {
    name: '登记回款',
    fields: 'accountId orderId actualAmount receivedDate paymentMethod remark owningUser',
    creates: { entity: 'ReturnMoneyRecord', starts: { accountId: 'accountId', orderId: 'orderId' } },
    // The first test keeps an order with a total of 0 open while nothing is paid, as 0 >= 0 would
    // hold. Of a total of 500, 300 received leaves the step open and 500 finishes it. A missing
    // amount becomes NaN and compares false.
    isFinished: ({ total, c__yihuikuan }) => Number(c__yihuikuan) > 0 && Number(c__yihuikuan) >= Number(total),
    save: ({ body, user }) => add(user, entityNamed('ReturnMoneyRecord'), body),
  },
  receive: {
    name: '签收',
    fields: orderFields,
    isQuick: true,
    isFinished: hasStatus('4'),
    // May be called without a form, so the body is ignored and the status is tested here:
    // isFinished tells only '4' from the rest, and '2' must not jump to '4'.
    save({ user }, { entity, record }) {
      if (!hasStatus('3')(record)) throw new Refusal('订单尚未发货，不能签收')
      return update(user, entity, record.orderId!, { c__dingdanzhuangtai: '4' })
    },
  },
}

/** Customers that are new are asked what they need; all of them may order again. */
const customerSteps: Record<string, Step> = {
  contact: {
    name: '初步接触',
    fields: 'accountName c__kehujibie phone owningUser',
    ...done,
  },
  needs: {
    name: '需求确认',
    fields: 'accountName c__kehujibie c__xuqiu c__xiacigenjin owningUser',
    isFinished: ({ c__xuqiu }) => !!c__xuqiu,
    save: ({ body, user }, { entity, record }) => update(user, entity, record.accountId!, body),
  },
  reorder: {
    name: '再次下单',
    fields: 'accountId c__yuandingdan orderDate c__jiaohuoriqi description owningUser',
    creates: { entity: 'SalesOrder', starts: { accountId: 'accountId' } },
    // Never finished, because dealWorkFlow refuses a finished step and a customer could then order
    // only once this way. It also makes stepData start with an empty form instead of an earlier
    // order.
    isFinished: () => false,
    save: ({ body, user }) => saveDocument(user, entityNamed('SalesOrder'), documentOf(body)),
  },
}

const purchaseFields = 'c__gongyingshang c__caigouriqi c__daohuoriqi c__fapiaoleixing c__beizhu owningUser'

const purchaseSteps: Record<string, Step> = {
  check: {
    name: '核对采购',
    fields: purchaseFields,
    // A missing status counts as checked too, as it differs from '1'. The save sets '2', which
    // finishes this step but not the next, which waits for '3'.
    isFinished: ({ c__shouhuozhuangtai }) => c__shouhuozhuangtai !== '1',
    save: ({ body, user }, { entity, record }) =>
      saveDocument(user, entity, documentOf(body, { c__shouhuozhuangtai: '2' }), record.c__cgddId),
  },
  store: {
    name: '收货入库',
    fields: 'c__rukuriqi c__caigoudingdan c__gongyingshang c__fapiaoleixing c__beizhu owningUser',
    creates: { entity: 'e__rkjl', starts: { c__caigoudingdan: 'c__cgddId' } },
    // The save below makes an e__rkjl record and sets no status by itself; the step is finished
    // once the purchase carries '3'.
    isFinished: ({ c__shouhuozhuangtai }) => c__shouhuozhuangtai === '3',
    save: ({ body, user }) => saveDocument(user, entityNamed('e__rkjl'), documentOf(body)),
  },
}

const productSteps: Record<string, Step> = {
  list: {
    name: '建档',
    fields: 'productName subjectId c__guige c__danwei c__gongyingshang description owningUser',
    ...done,
  },
  reprice: {
    name: '调价',
    fields: 'productName price c__tiaojiashuoming c__gongyingshang c__caigouyuan owningUser',
    isFinished: () => false,
    save: ({ body, user }, { entity, record }) => update(user, entity, record.productId!, body),
  },
}

/** The way of records through the company. */
const workflows: Record<string, Record<string, Step>> = {
  Account: customerSteps, SalesOrder: orderSteps, e__cgdd: purchaseSteps, Product: productSteps,
}

export const workflow: Endpoints = {
  'GET /gw/workFlow/GetStep': ({ query, user }): WorkflowStep[] => {
    // The steps follow from the entity of the record that was found. The name in the query is only
    // compared with it, and a different one gives an empty list, not an error.
    const { entity, record } = findRecord(user, demand(query, 'entityId'))
    // A customer in a pool is nobody's yet.
    if (isCancelled(record) || entity.name !== demand(query, 'entity')) return []
    return Object.entries(workflows[entity.name] ?? {}).map(([flowStepId, { name, isFinished }]) =>
      ({ flowStepId, name, isFinished: isFinished(record) ? 'true' : 'false' }))
  },

  /** Carries a quick step out. */
  'GET /gw/workFlow/GetStepDataV2': (call): Partial<WorkflowStepData> => {
    const { query, user } = call
    const [step, found] = stepOf(user, query, 'entityId')
    // Built before the save, so flow.isFinished still says 'false' in the answer to a quick step
    // that was just carried out; quickUpdate tells that it was.
    const data = stepData(call, step, found)
    // A finished quick step is only shown, so asking for it again does not save it twice.
    if (!step.isQuick || step.isFinished(found.record)) return data
    step.save(call, found)
    return { ...data, quickUpdate: true }
  },

  'POST /gw/workFlow/dealWorkFlow': call => {
    const { query, user } = call
    const [step, found] = stepOf(user, query, 'relativeId')
    // The client must name what the step saves: for `pay` that is ReturnMoneyRecord with isCreate
    // 'true', for `confirm` SalesOrder with 'false'.
    const saves = step.creates?.entity ?? found.entity.name
    if (demand(query, 'entityName') !== saves || demand(query, 'isCreate') !== String(Boolean(step.creates))) {
      throw new Refusal(`步骤“${step.name}”不保存该数据`)
    }
    // Without this, confirming an order of status '3' again would set it back to '2'.
    if (step.isFinished(found.record)) throw new Refusal(`步骤“${step.name}”已完成`)
    return { record_id: step.save(call, found) }
  },
}

/** The lines of a document travel as JSON text among its values. */
function documentOf({ detailData, ...entityData }: Arguments<unknown>, more: Values = {}) {
  // `more` comes last so that the values a step sets win over those of the form. Without
  // detailData there are no lines; text that is not JSON throws.
  return {
    entityData: { ...entityData, ...more },
    detailData: JSON.parse(String(detailData ?? '[]')) as Record<string, unknown>[],
  }
}

/**
 * `key` is the query parameter that holds the record's id, which differs between the endpoints. A
 * step id counts only within the table of the record's entity.
 */
function stepOf(user: User, query: Arguments<string>, key: string): [Step, Found] {
  const found = findRecord(user, demand(query, key))
  const id = demand(query, 'flowStepId')
  const step = workflows[found.entity.name]?.[id]
  if (!step) throw new Refusal(`${found.entity.label}没有步骤 ${id}`)
  // GetStep lists no steps for such a record; this stops a step that is asked for directly.
  if (isCancelled(found.record)) throw new Refusal('订单已取消')
  return [step, found]
}

/**
 * Fills the form in one of three ways: an editing step shows the record itself, a finished
 * creating step the record it made, and any other creating step the starting values.
 */
function stepData({ user, origin }: UserCall, { name, fields, creates, isFinished }: Step, { entity, record }: Found): Partial<WorkflowStepData> {
  const saves = entityNamed(creates?.entity ?? entity.name)
  const starts = Object.entries(creates?.starts ?? {})
  // Only the link to this record's id has to match. A receipt is found by its orderId, while its
  // accountId may differ from the order's.
  const made = creates && isFinished(record) && visibleRecords(user, saves).find(row =>
    starts.every(([field, source]) => source !== entity.id || row[field] === record[source]))
  const held = creates ? made : record
  // Starting values go out in pairs: for `pay`, `accountId` has the text to show and
  // `accountId-value` the stored value.
  return {
    ...shortLayout(user, saves, name, fields),
    flow: {
      isCreate: Boolean(creates),
      isFinished: isFinished(record) ? 'true' : 'false',
      entityName: saves.name,
      label: saves.label,
      detailName: saves.lines?.entity ?? '',
    },
    ...held ? { entityMessage: fieldsOf(user, saves, held, origin) } : {
      data: Object.fromEntries(starts.flatMap(([field, source]) =>
        [[field, shown(user.oid, saves.fields.get(field)!, record[source])], [`${field}-value`, record[source]!]])),
    },
    ...saves.lines && linesOfStep(user, saves, held ? held[saves.id] : '', origin),
  }
}

/** Of each line there is what its card shows, the first few fields in their order, and its id at the end. */
function linesOfStep(user: User, entity: Entity, id = '', origin: string) {
  const { area, pickList, multi } = lineLayout(user, entity)
  // A copy with the first three rows; `area` stays whole, since it goes out as the full layout of
  // a line.
  const card = { ...area, rows: area.rows.slice(0, 3) }
  const names = card.rows.flatMap(({ cells }) => cells.map(({ name }) => name))
  return {
    detailLayout: [area],
    detailListLayout: [card],
    detailPicklist: pickList,
    detailMuit: multi,
    detailEntityMessage: linesOf(user.oid, entity, id).map(line => {
      const fields = new Map(fieldsOf(user, line.entity, line.values, origin).map(field => [field.fieldName, field]))
      // A field that fieldsOf does not give still gets an entry with its bare name, so that the
      // positions match those of the card.
      return [...names.map(name => fields.get(name) ?? { fieldName: name }), { fieldName: line.entity.id, entityId: line.id, fieldValues: line.id }]
    }),
  }
}

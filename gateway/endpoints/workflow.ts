import type { WorkflowStep, WorkflowStepData } from '../../src/services/universal/approval.ts'
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { lineLayout, shortLayout } from '../engine/layout.ts'
import { linesOf, nameOf } from '../engine/records.ts'
import { recordsWith } from '../engine/relations.ts'
import { findRecord, type Found } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { fieldsOf } from './recordData.ts'
import { add, saveDocument, update } from './records.ts'

interface Step {
  name: string
  fields: string
  /** The kind of record that it makes; else it edits the order. */
  creates?: string
  /** It is carried out with one tap. */
  isQuick?: boolean
  isFinished(order: Values): boolean
  save(call: UserCall, found: Found): string
}

const hasStatus = (...statuses: string[]) => (order: Values) => statuses.includes(order.c__dingdanzhuangtai!)

const orderFields = 'accountId orderDate c__jiaohuoriqi c__jiesuanfangshi c__youhui description owningUser'

/** The way of an order through the company. */
const steps: Record<string, Step> = {
  enter: {
    name: '录入订单',
    fields: orderFields,
    isFinished: () => true,
    save: () => { throw new Refusal('该步骤已完成') },
  },
  confirm: {
    name: '确认订单',
    fields: orderFields,
    isFinished: hasStatus('2', '3', '4'),
    save({ body, user }, { entity, record }) {
      const { detailData, ...entityData } = body
      const document = {
        entityData: { ...entityData, c__dingdanzhuangtai: '2' },
        detailData: JSON.parse(String(detailData ?? '[]')) as Record<string, unknown>[],
      }
      return saveDocument(user, entity, document, record.orderId)
    },
  },
  pay: {
    name: '登记回款',
    fields: 'accountId orderId actualAmount receivedDate paymentMethod remark owningUser',
    creates: 'ReturnMoneyRecord',
    isFinished: ({ total, c__yihuikuan }) => Number(c__yihuikuan) > 0 && Number(c__yihuikuan) >= Number(total),
    save: ({ body, user }) => add(user, entityNamed('ReturnMoneyRecord'), body),
  },
  receive: {
    name: '签收',
    fields: orderFields,
    isQuick: true,
    isFinished: hasStatus('4'),
    save({ user }, { entity, record }) {
      if (!hasStatus('3')(record)) throw new Refusal('订单尚未发货，不能签收')
      return update(user, entity, record.orderId!, { c__dingdanzhuangtai: '4' })
    },
  },
}

export const workflow: Endpoints = {
  'GET /gw/workFlow/GetStep': ({ query, user }): WorkflowStep[] => {
    const { entity, record } = findRecord(user, demand(query, 'entityId'))
    if (entity.name !== 'SalesOrder' || hasStatus('5')(record)) return []
    return Object.entries(steps).map(([flowStepId, { name, isFinished }]) =>
      ({ flowStepId, name, isFinished: isFinished(record) ? 'true' : 'false' }))
  },

  /** Carries a quick step out. */
  'GET /gw/workFlow/GetStepDataV2': (call): WorkflowStepData => {
    const { query, user } = call
    const [step, found] = stepOf(user, query, 'entityId')
    const data = stepData(call, step, found)
    if (!step.isQuick || step.isFinished(found.record)) return data
    step.save(call, found)
    return { ...data, quickUpdate: true }
  },

  'POST /gw/workFlow/dealWorkFlow': call => {
    const { query, user } = call
    const [step, found] = stepOf(user, query, 'relativeId')
    const saves = step.creates ?? found.entity.name
    if (demand(query, 'entityName') !== saves || demand(query, 'isCreate') !== String(Boolean(step.creates))) {
      throw new Refusal(`步骤“${step.name}”不保存该数据`)
    }
    if (step.isFinished(found.record)) throw new Refusal(`步骤“${step.name}”已完成`)
    return { record_id: step.save(call, found) }
  },
}

function stepOf(user: User, query: Arguments<string>, key: string): [Step, Found] {
  const found = findRecord(user, demand(query, key))
  const id = demand(query, 'flowStepId')
  if (found.entity.name !== 'SalesOrder' || !Object.hasOwn(steps, id)) throw new Refusal(`${found.entity.label}没有步骤 ${id}`)
  return [steps[id]!, found]
}

function stepData({ user, origin }: UserCall, step: Step, { entity, record }: Found): WorkflowStepData {
  const isFinished = step.isFinished(record)
  const saves = entityNamed(step.creates ?? entity.name)
  const flow = {
    isCreate: Boolean(step.creates), isFinished: isFinished ? 'true' : 'false', entityName: saves.name, label: saves.label,
  } as const
  const form = shortLayout(user, saves, step.name, step.fields)
  if (step.creates) {
    const [made] = isFinished ? recordsWith(user, saves, ['orderId'], record.orderId!) : []
    const presets = { accountId: record.accountId!, orderId: record.orderId! }
    return {
      ...form,
      flow: { ...flow, detailName: '' },
      ...made ? { entityMessage: fieldsOf(user, saves, made, origin) } : { data: presetsOf(user, presets) },
    }
  }
  const { area, pickList, multi } = lineLayout(user, entity)
  const names = area.rows.flatMap(({ cells }) => cells.map(({ name }) => name))
  return {
    ...form,
    flow: { ...flow, detailName: entity.lines!.entity },
    entityMessage: fieldsOf(user, entity, record, origin),
    detailLayout: [area],
    detailListLayout: [area],
    detailPicklist: pickList,
    detailMuit: multi,
    // Each line has its fields in the order of the cards, its id at the end.
    detailEntityMessage: linesOf(user.oid, entity, record.orderId!).map(line => {
      const fields = new Map(fieldsOf(user, line.entity, line.values, origin).map(field => [field.fieldName, field]))
      const id = { fieldName: line.entity.id, entityId: line.id, fieldValues: line.id }
      return [...names.map(name => fields.get(name)!), id]
    }),
  }
}

const presetsOf = (user: User, { accountId, orderId }: Record<'accountId' | 'orderId', string>) => ({
  accountId: nameOf(user.oid, entityNamed('Account'), accountId),
  'accountId-value': accountId,
  orderId: nameOf(user.oid, entityNamed('SalesOrder'), orderId),
  'orderId-value': orderId,
})

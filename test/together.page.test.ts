import { afterEach, beforeEach, expect, test } from 'vitest'
import { manager, prepareReply, startAfresh } from './client.ts'
import { openForm } from './openForm.ts'
import { appConfig } from '@/core/appConfig.ts'
import { customer } from '@/record/families/customer.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import { loadStep } from '@/record/page/steps.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_detelt, req_genericEntityGetEntityData, req_universalEntityUpdate } from '@/services/universal/records.ts'

const timeouts = appConfig.timeouts as { request: number }
const { request } = timeouts
const order = '005-100100420'

beforeEach(() => startAfresh(manager))
afterEach(() => { timeouts.request = request })

const valuesIn = (fields: { fieldName: string; fieldValue?: string }[]) => Object.fromEntries(fields.map(field => [field.fieldName, field.fieldValue]))

async function read(id: string, entity = 'SalesOrder') {
  const { data } = await req_genericEntityGetEntityData(entity, id)
  return { ...valuesIn(data.entityMessage), lines: data.detail!.detailMessages.map(valuesIn) } as Record<string, string> & { lines: Record<string, string>[] }
}

const idsOf = async (entity: string) => (await req_advReferenceList(entity, 'createdOn', 1, [])).data.data.map(({ id }) => id)

/** The server saves, but its answer comes after the client gave up. */
async function saveInVain(form: OpenForm, path: string) {
  await prepareReply({ path, delay: 900 })
  timeouts.request = 700
  expect(await form.save()).toBeNull()
  timeouts.request = request
}

test('what two people change in one order stays, and what one deletes is gone', async () => {
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  const before = await read(order)
  const [gone, kept] = form.lines.list
  await req_universalEntityUpdate('SalesOrder', order, { c__youhui: '7', description: '同事写的' })
  await req_detelt('SalesOrderDetail', gone!.id)
  form.change({ field: 'c__jiaohuoriqi' }, '2027-03-01')
  form.change({ field: 'c__shuliang', line: kept!.key }, '5')
  expect(await form.save()).toMatchObject({ id: order, how: 'updated' })

  const after = await read(order)
  expect(after).toMatchObject({ c__youhui: '7', description: '同事写的', c__jiaohuoriqi: '2027-03-01' })
  expect(after.lines).toHaveLength(before.lines.length - 1)
  expect(after.lines).toContainEqual(expect.objectContaining({ salesOrderDetailId: kept!.id, c__shuliang: '5' }))
})

test('however often the answer gets lost, there is one order with each line once', async () => {
  const known = await idsOf('SalesOrder')
  const form = await openForm('SalesOrder', { purpose: 'copy', id: order })
  const count = form.lines.list.length
  await saveInVain(form, '/gw/entity/addWithDetail')
  form.change({ field: 'description' }, '加急')
  form.lines.copy(form.lines.list[0]!)
  // Who cannot look sends nothing.
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 502 })
  expect(await form.save()).toBeNull()
  await saveInVain(form, '/gw/entity/updateWithDetail')
  const saved = await form.save()

  const made = (await idsOf('SalesOrder')).filter(id => !known.includes(id))
  expect(made).toEqual([saved!.id])
  expect(await read(saved!.id)).toMatchObject({ description: '加急' })
  expect((await read(saved!.id)).lines).toHaveLength(count + 1)
})

test('a customer whose save got no answer, or one without an id, is found again', async () => {
  const known = await idsOf('Account')
  for (const [name, lose] of [
    ['杭州新客户一', (form: OpenForm) => saveInVain(form, '/gw/customentity/add')],
    ['杭州新客户二', () => prepareReply({ path: '/gw/customentity/add', reply: { data: null } })],
  ] as const) {
    const form = await openForm('Account', { family: customer })
    form.change({ field: 'accountName' }, name)
    await lose(form)
    const saved = await form.save()
    expect(await req_genericEntityGetEntityData('Account', saved!.id).then(({ data }) => valuesIn(data.entityMessage))).toMatchObject({ accountName: name })
  }
  expect((await idsOf('Account')).filter(id => !known.includes(id))).toHaveLength(2)
})

test.each([
  ['confirms the order', 'confirm', 'description'],
  ['makes a payment, one of several', 'pay', 'actualAmount'],
])('a step that %s is not sent twice', async (_what, flowStepId, field) => {
  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  const { id } = orders.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')!
  const { step } = await loadStep({ flowStepId, entity: 'SalesOrder', entityId: id })
  const form = await openForm(step!.entity, { ...step, step })
  await form.settle()
  form.change({ field }, '12')
  const known = await idsOf('ReturnMoneyRecord')
  await saveInVain(form, '/gw/workFlow/dealWorkFlow')
  expect(await form.save()).not.toBeNull()
  expect((await idsOf('ReturnMoneyRecord')).filter(payment => !known.includes(payment))).toHaveLength(flowStepId === 'pay' ? 1 : 0)
})

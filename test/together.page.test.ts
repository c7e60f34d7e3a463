import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { loseAnswer, manager, prepareReply, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { createApproval } from '@/record/approval/approval.ts'
import { customer } from '@/record/families/customer.ts'
import { trade } from '@/record/families/trade/index.ts'
import { universal } from '@/record/families/universal.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import { loadStep } from '@/record/page/steps.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_detelt, req_genericEntityGetEntityData, req_universalEntityUpdate } from '@/services/universal/records.ts'

const order = '005-100100420'

beforeEach(() => startAfresh(manager))

const valuesIn = (fields: { fieldName: string; fieldValue?: string }[]) => Object.fromEntries(fields.map(field => [field.fieldName, field.fieldValue]))

async function read(id: string, entity = 'SalesOrder') {
  const { data } = await req_genericEntityGetEntityData(entity, id)
  return { ...valuesIn(data.entityMessage), lines: data.detail!.detailMessages.map(valuesIn) } as Record<string, string> & { lines: Record<string, string>[] }
}

const idsOf = async (entity: string) => (await req_advReferenceList(entity, 'createdOn', 1, [])).data.data.map(({ id }) => id)

/** The server saves, but its answer does not arrive. */
async function saveInVain(form: OpenForm, path: string) {
  loseAnswer(window, path)
  expect(await form.save()).toBeNull()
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

test('an order that is overwritten has each new line once, also when the answer got lost', async () => {
  const before = await read(order)
  const form = await openForm('SalesOrder', { purpose: 'copy', id: order })
  form.change({ field: 'description' }, '覆盖')
  const field = { fieldName: 'salesOrderId', fieldLabel: '订单', value: order }
  await prepareReply({ path: '/gw/checking/checkRepeat', reply: { data: { isRepeat: true, cover: true, repeatData: { title: {}, data: [{ rrb: { fields: [field] } }] } } } })
  const saving = saveInVain(form, '/gw/entity/updateWithDetail')
  await page.getByRole('button', { name: '覆盖此数据' }).click()
  await saving
  expect(await form.save()).toEqual({ id: order, how: 'updated' })

  const after = await read(order)
  expect(after).toMatchObject({ accountId: before.accountId, description: '覆盖' })
  expect(after.lines).toHaveLength(before.lines.length * 2)
})

test('a stock document whose save got no answer has its new line once, and keeps what a colleague changed in another', async () => {
  await startAfresh(manager, teaShop)
  const { data: { data: orders } } = await req_advReferenceList('e__cgdd', 'createdOn', 1, [])
  const { id } = orders[0]!
  const form = await openForm('e__cgdd', { family: trade, purpose: 'edit', id })
  const before = await read(id, 'e__cgdd')
  const { id: line } = form.lines.list[0]!
  await req_universalEntityUpdate(form.lines.entity, line, { c__shuliang: '7' })
  form.lines.copy(form.lines.list[0]!)
  await saveInVain(form, '/gw/entity/updateWithDetail')
  expect(await form.save()).toMatchObject({ id })
  const after = await read(id, 'e__cgdd')
  expect(after.lines).toHaveLength(before.lines.length + 1)
  expect(after.lines).toContainEqual(expect.objectContaining({ c__shuliang: '7' }))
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

test('a decision whose answer got lost is not made again for the next step', async () => {
  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'auditState', 1, [])
  const approval = createApproval('SalesOrder', orders.find(({ auditState }) => auditState === '审核提交')!.id, universal.approval)
  await approval.load()
  const { length } = approval.flow!.his
  const { userId } = approval.last!.nextAuditers![0]!
  const agree = () => approval.decide({
    state: 1, remark: '同意', nextAuditers: userId, attachments: '', photos: '', transferAuditors: '', end_audit: false, backId: '',
  })
  loseAnswer(window, '/gw/auditFlow/doAudit')
  // Nobody can say what became of it.
  await prepareReply({ path: '/gw/auditFlow/GetAuditFlowV2', status: 502 })
  expect(await agree()).toBeNull()
  expect(await agree()).toBe(true)
  expect(approval.flow!.his).toHaveLength(length + 1)
  expect(approval.awaitsUser).toBe(true)
})

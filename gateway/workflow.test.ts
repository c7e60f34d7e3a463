/*
 * Takes one sample order through its workflow to the end and then cancels it. `finished` reads
 * which steps are done, `open` fetches what a step shows, and `save` submits it. The calls build
 * on each other: a step opened too early is refused, and each later check counts on what the
 * earlier ones stored.
 */
import { expect, test } from 'vitest'
import type { WorkflowStep, WorkflowStepData } from '../src/services/universal/approval.ts'
import { call, signIn } from './testing.ts'

test('an order is confirmed with its lines, shipped, received with one tap, and paid', async () => {
  await call('POST /sample/reset')
  const token = await signIn()
  const { data } = await call<{ data: { id: string; total: string }[] }>('POST /gw/entity/adv-queryZn', {
    token,
    query: { entity: 'SalesOrder', fields: 'total' },
    body: { type: 'AND', filters: [{ fieldName: 'c__dingdanzhuangtai', operator: '=', value: '1' }, { fieldName: 'c__yihuikuan', operator: '=', value: '0' }] },
  })
  // The filter has to match at least one order on which nothing but the first step is done.
  const { id: entityId, total } = data.data[0]!
  const finished = async () => (await call<WorkflowStep[]>('GET /gw/workFlow/GetStep', {
    token, query: { entity: 'SalesOrder', entityId },
  })).data.filter(({ isFinished }) => isFinished === 'true').map(({ name }) => name)
  // Opening can be refused as well, which is why whole replies are returned and not just their
  // data.
  const open = (flowStepId: string) =>
    call<WorkflowStepData>('GET /gw/workFlow/GetStepDataV2', { token, query: { flowStepId, entityId } })
  const save = (flowStepId: string, entityName: string, body: object) => call('POST /gw/workFlow/dealWorkFlow', {
    token,
    query: { isCreate: String(entityName !== 'SalesOrder'), flowStepId, entityName, relativeId: entityId },
    body: { ...body },
  })
  expect(await finished()).toEqual(['录入订单'])
  expect((await open('receive')).error_msg).toContain('尚未发货')

  const [line] = (await open('confirm')).data.detailEntityMessage!
  // A line comes as a list of fields; the one with an `entityId` carries the line's id.
  const id = line!.find(field => field.entityId)!.fieldValues
  await save('confirm', 'SalesOrder', { detailData: JSON.stringify([{ id, c__shuliang: '0' }]) })
  // A quantity of 0 does not confirm the order; the step list shows it, as the reply is not looked
  // at.
  expect(await finished()).toEqual(['录入订单'])
  await save('confirm', 'SalesOrder', { description: '加急', detailData: JSON.stringify([{ id, c__shuliang: '1' }]) })
  expect(await finished()).toEqual(['录入订单', '确认订单'])

  await call('GET /gw/QRCodeRule/update', { token, query: { ruleId: 'ship', recordId: entityId } })
  // No `save` for this step follows, yet 签收 is among the finished steps below.
  expect((await open('receive')).data.quickUpdate).toBe(true)
  const presets = (await open('pay')).data.data!
  const values = { accountId: presets['accountId-value'], orderId: presets['orderId-value'], receivedDate: '2026-01-05' }
  await save('pay', 'ReturnMoneyRecord', { ...values, actualAmount: total })
  // The names come in the order of the workflow, not of completion.
  expect(await finished()).toEqual(['录入订单', '确认订单', '登记回款', '签收'])
  expect((await open('pay')).data.entityMessage).toContainEqual(expect.objectContaining({ fieldName: 'actualAmount', fieldValue: total }))

  await call('POST /gw/customentity/update', {
    token, query: { entity: 'SalesOrder', record_id: entityId }, body: { c__dingdanzhuangtai: '5', c__quxiaoyuanyin: '客户改期' },
  })
  // All three calls finish before the first comparison. Cancelling blocks opening as well as
  // saving, also for steps that were already done.
  for (const reply of [await open('receive'), await save('confirm', 'SalesOrder', {}), await save('pay', 'ReturnMoneyRecord', { ...values, actualAmount: '1' })]) {
    expect(reply.error_msg).toBe('订单已取消')
  }
})

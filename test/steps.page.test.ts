/*
 * Takes sales orders through the steps of their workflow and checks the result on the page or by
 * asking the server directly. Orders are found by their state, not by a fixed id, and opened by
 * setting the hash of the running client. Replies that fail, lack parts or are held back are
 * prepared before the tap or navigation that asks for them, since a later one would miss the
 * request.
 */
import { expect, test } from 'vitest'
import { isAsked, loseAnswer, openClient, prepareReply, releaseReply } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

test('an order is confirmed with a changed line and stays with its owner; a payment is made for its customer', async () => {
  const { screen, shows, window, restart } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  const { id } = data.data.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')!
  // Asks the server anew at each call, so the same function gives the owner before the step and
  // after it.
  const read = async (fieldName: string) =>
    (await req_genericEntityGetEntityData('SalesOrder', id)).data.entityMessage.find(field => field.fieldName === fieldName)?.label
  const [owner, customer] = [await read('owningUser'), await read('accountId')]
  const button = (name: string) => screen.getByRole('button', { name })

  window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&entityId=${id}&name=销售订单`
  await button('确认订单').click()
  await shows('编辑销售订单')
  // The address alone must be enough to rebuild the form of the step after a reload.
  await restart()
  await button('销售订单明细1').click()
  await screen.getByRole('textbox', { name: '数量' }).first().fill('77')
  // The refusal answers one request. After its message is closed, the second tap on the same form
  // must succeed, with the 77 still in it.
  await prepareReply({ path: '/gw/workFlow/dealWorkFlow', reply: { error_code: 1, error_msg: '服务器忙' } })
  await button('保存').click()
  await shows('服务器忙')
  await screen.getByRole('dialog').getByRole('button').click()
  await button('保存').click()
  await shows('更新数据成功')
  expect(await read('owningUser')).toBe(owner)

  await button('确认订单，已完成').click()
  await shows('详情')
  await shows('77')
  // Waits until the form is gone, so that going back starts from the page that follows it.
  await expect.element(button('保存')).not.toBeInTheDocument()
  window().history.back()

  await button('登记回款').click()
  await screen.getByRole('textbox', { name: '回款金额' }).fill('100')
  await button('保存').click()
  await shows('创建数据成功')
  const payments = await req_advReferenceList('ReturnMoneyRecord', 'accountId,actualAmount', 1, [])
  // The customer was taken over from the order without being typed, and the amount entered as 100
  // is kept as 100.00.
  expect(payments.data.data[0]).toMatchObject({ accountId: customer, actualAmount: '100.00' })
})

test('an order that arrived is received with one tap, and by an address only when the user agrees; one that was not sent yet says so', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  // The default page shows the order with its steps. The other one addresses a step directly, as a
  // link from elsewhere would.
  const open = (state: string, page = 'detail/universal-detail?') => {
    const { id } = data.data.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === state)!
    window().location.hash = `#/views/universal/${page}entity=SalesOrder&entityId=${id}&name=销售订单`
  }
  open('已发货', 'process/universal-process?flowStepId=receive&')
  await shows('此链接可能会直接完成“签收”')
  // Leaving takes the question away unanswered. Coming back must ask again instead of completing
  // the step.
  window().location.hash = '#/views/my/theme'
  await expect.poll(text).not.toContain('此链接')
  await goBack()
  await shows('此链接可能会直接完成“签收”')
  await screen.getByRole('button', { name: '取消' }).click()
  open('已发货')
  // Matches a step that is still open, such as “3 签收”. The pattern ends at the name, so “签收，已完成”
  // does not fit. That the button is there also shows that cancelling has left the order as it
  // was.
  await screen.getByRole('button', { name: /^\d\s*签收$/ }).click()
  await expect.element(screen.getByRole('button', { name: '签收，已完成' })).toBeVisible()
  await shows('已完成')
  open('待确认')
  await screen.getByRole('button', { name: /^\d\s*签收$/ }).click()
  await shows('订单尚未发货，不能签收')
})

test('a form and a step that cannot be built say so, and are built once their layout is there; what nobody understands is missing alone', async () => {
  const cell = (name: string, label: string, type: string) => ({ name, label, type, readable: true, canCreate: true, canUpdate: true })
  const areas = [{ isSpread: 'false', rows: [{ cells: [cell('choice', '选择', 'multi'), cell('c__beizhu', '补充说明', 'text')] }] }]
  // The choice field has no options in a form the client can read. It may be missing, but must not
  // take the text field beside it along.
  const multi = [{ fieldName: 'choice', options: {} }]
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  const { id } = data.data.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')!
  const asked = `entity=SalesOrder&name=销售订单`

  // Without areas there is nothing to build the form from. The complete reply is prepared before
  // the tap on reload, which is the request that uses it.
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', reply: { data: { multi } } })
  window().location.hash = `#/views/universal/detail/universal-control?${asked}`
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', reply: { data: { areas, multi } } })
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.element(screen.getByRole('textbox', { name: '补充说明' })).toBeVisible()

  const flow = { isCreate: false, isFinished: 'false', entityName: 'SalesOrder', detailName: '', label: '销售订单' }
  // The same for a step, whose fields come as layout beside the flow: first without it, then with
  // it.
  await prepareReply({ path: '/gw/workFlow/GetStepDataV2', reply: { data: { flow, multi } } })
  window().location.hash = `#/views/universal/process/universal-process?flowStepId=confirm&entityId=${id}&${asked}`
  await prepareReply({ path: '/gw/workFlow/GetStepDataV2', reply: { data: { flow, layout: areas, multi } } })
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.element(screen.getByRole('textbox', { name: '补充说明' })).toBeVisible()
})

test('whoever has left a step that takes a single tap reads of which order it was taken, although the answer got lost', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai,c__NOM', 1, [])
  const order = data.data.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '已发货')!
  window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&entityId=${order.id}&name=销售订单`
  const path = '/gw/workFlow/GetStepDataV2'
  await expect.element(screen.getByRole('button', { name: /^\d\s*签收$/ })).toBeVisible()
  // Held, so that the user can leave while the step is under way; isAsked makes sure that it was
  // sent before the address changes.
  await prepareReply({ path, held: true })
  loseAnswer(window(), path)
  await screen.getByRole('button', { name: /^\d\s*签收$/ }).click()
  await isAsked(path)
  window().location.hash = '#/views/my/statistics'
  await releaseReply(path)
  // The page now open has nothing to do with the order, so the message has to name it. It also has
  // to report success without having received the answer.
  await shows(`“${String(order.c__NOM)}”签收成功`)
})

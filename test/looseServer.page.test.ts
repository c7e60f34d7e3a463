/*
 * Takes a clerk and then a manager through one long day, with a server whose replies have been
 * loosened in their types. The steps build on each other: the order is made for the customer just
 * stored, and the manager approves what the clerk has handed in. In between, the order is read
 * directly from the service, so what was stored can be compared before and after an edit.
 */
import { expect, test } from 'vitest'
import { clerk, loosenReplies, manager, openClient } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

test('a day at work goes the same way with a server that takes types lightly', { timeout: 240_000 }, async () => {
  const { screen, shows, window, signIn, restart } = await openClient('views/my/my', { user: clerk })
  const button = (name: string | RegExp) => screen.getByRole('button', { name, exact: true })
  const goTo = (address: string) => void (window().location.hash = `#/views/${address}`)
  // Loosened before the restart, so that the client meets such replies from its very start.
  await loosenReplies()
  await restart()
  await shows('退出登录')

  // Nobody is warned of a double that is none.
  goTo('customer/customer-control?entity=Account&name=客户')
  await screen.getByRole('textbox', { name: '客户名称' }).fill('绍兴新禾科技有限公司')
  await button('保存').click()
  await shows('项目进度轴')

  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1)
  const { id: earlier } = orders.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')!
  goTo(`universal/detail/universal-control?entity=SalesOrder&name=销售订单&copyOf=${earlier}`)
  await screen.getByRole('textbox', { name: '客户', exact: true }).fill('绍兴新禾')
  await button('绍兴新禾科技有限公司').click()
  await button('复制').click()
  await button('保存').click()
  await button('订单审批').click()
  await shows('陈思远')
  // Takes the first record for the order just saved; the customer's name, checked below, would
  // give away a wrong one.
  const { data: { data: [order] } } = await req_advReferenceList('SalesOrder', 'accountId', 1)
  // Reduces an order to the labels of customer and owner and the quantity of each line, so two
  // states can be compared whole.
  const read = async () => {
    const { entityMessage, detail } = (await req_genericEntityGetEntityData('SalesOrder', order!.id)).data
    const named = Object.fromEntries(entityMessage.map(({ fieldName, label }) => [fieldName, label]))
    const quantities = detail!.detailMessages.map(line => line.find(({ fieldName }) => fieldName === 'c__shuliang')!.fieldValue)
    return { customer: named.accountId, owner: named.owningUser, quantities }
  }
  const before = await read()
  expect(before.customer).toBe('绍兴新禾科技有限公司')

  // A step that edits the order opens with what is stored in it.
  await button(/^\d\s*确认订单$/).click()
  await screen.getByRole('button', { name: '销售订单明细1' }).click()
  await screen.getByRole('textbox', { name: '数量' }).first().fill('77')
  await button('保存').click()
  await shows('更新数据成功')
  // Only the first quantity may differ. If the step opened with empty or outdated fields, saving
  // would change the customer, the owner or another line.
  expect(await read()).toEqual({ ...before, quantities: ['77', ...before.quantities.slice(1)] })

  goTo('attendance/attendance')
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await shows('上班打卡时间')

  goTo('my/my')
  await screen.getByText('退出登录').click()
  await button('确认').click()
  await signIn(manager, '杭州云杉机电有限公司')
  await button(/^消息/).click()
  await button(/^待办事项/).click()
  await button(/等待您审批/).click()
  await button('同意').click()
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await shows('审批意见:同意')
})

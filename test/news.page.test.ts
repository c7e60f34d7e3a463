import { expect, test } from 'vitest'
import { clerk, openClient, prepareReply } from './client.ts'

test('who reads while scrolling misses no unread message, and all are counted from the start', async () => {
  const { screen, shows, window } = await openClient('views/news/index')
  const messages = () => [...window().document.querySelectorAll<HTMLElement>('.news-message')]
  await shows('您有57条未读消息')
  for (let read = 1; read <= 5; read++) {
    messages()[0]!.click()
    await expect.poll(() => window().location.hash).toContain('entityId=')
    window().history.back()
    await shows(`您有${57 - read}条未读消息`)
  }
  await expect.poll(() => {
    window().document.querySelector('.news-centre .pull-list__scroller')!.scrollTop = 1e6
    return messages().length
  }, { timeout: 10_000 }).toBe(52)
  await shows('没有更多了')
  expect(messages()).toHaveLength(52)

  await prepareReply({ path: '/gw/message/SetMessageAllIsRead', reply: { error_code: 1, error_msg: '服务器忙' } })
  await screen.getByRole('button', { name: '全部已读' }).click()
  await shows('服务器忙')
  await shows('您有52条未读消息')
  await screen.getByRole('button', { name: '全部已读' }).click()
  await shows('没有未读消息')
})

test('messages are found by their kind, and by days that make sense', async () => {
  const { screen, shows, text } = await openClient('views/news/news', { user: clerk })
  await screen.getByRole('button', { name: '共享', exact: true }).click()
  await shows('共享了')
  expect(text()).not.toContain('已通过审批')
  await screen.getByRole('button', { name: '待办事项' }).click()
  await screen.getByRole('button', { name: '选择时间' }).click()
  await screen.getByRole('button', { name: '自定义' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('请选择时间范围')
})

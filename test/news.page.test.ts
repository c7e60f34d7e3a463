/*
 * Follows messages from being unread to being read or decided, on the home page, in the list and
 * in the record they lead to. Counts are compared with what the list holds, and requests are
 * counted by the browser's own timings. The last test plays two users in one client: a clerk
 * submits a visit, and the manager then approves it.
 */
import { expect, test } from 'vitest'
import { clerk, manager, openClient, prepareReply } from './client.ts'
import { pause } from '@/platform/index.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'

test('who reads while scrolling misses no unread message, and all are counted from the start', async () => {
  const { screen, shows, window, goBack } = await openClient('views/news/index')
  // Looks the elements up with each call, because the list is drawn anew as messages are read and
  // loaded.
  const messages = () => [...window().document.querySelectorAll<HTMLElement>('.news-message')]
  await shows('您有57条未读消息')
  await expect.poll(messages).not.toHaveLength(0)
  // Each message that is read leaves the unread ones. If the rest were asked for by position
  // alone, these five would shift it, and five others would be skipped; 57 - 5 = 52 have to turn
  // up.
  for (let read = 1; read <= 5; read++) {
    messages()[0]!.click()
    await expect.poll(() => window().location.hash).toContain('entityId=')
    await goBack()
    await shows(`您有${57 - read}条未读消息`)
  }
  await expect.poll(() => {
    // The browser limits this to the end of what is loaded, so each poll scrolls to the bottom
    // again until nothing more comes.
    window().document.querySelector('.news-centre .pull-list__scroller')!.scrollTop = 1e6
    return messages().length
  }).toBe(52)
  await shows('全部已加载')
  expect(messages()).toHaveLength(52)

  // Only the first attempt gets this refusal: the count has to stay at 52, and a second tap
  // succeeds.
  await prepareReply({ path: '/gw/message/SetMessageAllIsRead', reply: { error_code: 1, error_msg: '服务器忙' } })
  await screen.getByRole('button', { name: '全部已读' }).click()
  await shows('服务器忙')
  await shows('您有52条未读消息')
  await screen.getByRole('button', { name: '全部已读' }).click()
  await shows('没有未读消息')
})

test('after the phone was in the background, home and messages ask once for what is new', async () => {
  const { window } = await openClient()
  async function questionsAfter(act: () => void) {
    const count = () => window().performance.getEntriesByType('resource').filter(({ name }) => name.includes('GetMessageNotifications')).length
    window().performance.clearResourceTimings()
    act()
    await expect.poll(count).toBeGreaterThan(0)
    // The poll ends with the first request. The pause gives a superfluous second one time to show
    // up in the count.
    await pause(500)
    return count()
  }
  await expect.poll(() => window().document.querySelector('.board-messages time')).toBeTruthy()
  expect(await questionsAfter(() => {
    for (const value of [true, false]) {
      // An own property hides the one the browser provides, so the page seems to go to the
      // background and to come back.
      Object.defineProperty(window().document, 'hidden', { value, configurable: true })
      window().document.dispatchEvent(new Event('visibilitychange'))
    }
  })).toBe(1)
  expect(await questionsAfter(() => { window().location.hash = '#/views/news/index' })).toBe(1)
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

test('the manager is told of a visit that waits, and decides it from there', async () => {
  const { screen, shows, window, signIn } = await openClient('views/my/my', { user: clerk })
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await shows('退出登录')
  const { data } = await req_advReferenceList('e__bfjl', 'c__zhuti', 1, [])
  // The new visit is a copy of a stored one, so only its subject is typed before it is saved.
  window().location.hash = `#/views/universal/detail/universal-control?entity=e__bfjl&name=拜访记录&copyOf=${data.data[0]!.id}`
  await screen.getByLabelText('拜访主题').fill('首次拜访')
  await button('保存').click()
  await shows('撤销流程')
  window().location.hash = '#/views/my/my'
  await screen.getByText('退出登录').click()
  await button('确认').click()

  await signIn(manager, '杭州云杉机电有限公司')
  await screen.getByRole('button', { name: '消息，58条未读' }).click()
  await screen.getByRole('button', { name: '待办事项1' }).click()
  await screen.getByRole('button', { name: '首次拜访' }).click()
  await button('同意').click()
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await expect.element(button('同意')).not.toBeInTheDocument()
})

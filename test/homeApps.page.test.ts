/*
 * Checks that the home apps, and other pages that users arrange, keep what was saved, on another
 * phone, after a failure and while a save is under way. The tests change an arrangement through
 * the page, often with the saving request held or refused, and then open the page again to see
 * which state it shows. Absence is checked after something else has appeared, since a page that
 * has not loaded yet would lack the text too.
 */
import { expect, test } from 'vitest'
import { clerk, isAsked, loseAnswer, manager, openClient, prepareReply, releaseReply } from './client.ts'

test('home apps that a user arranged are there on another phone', async () => {
  const { screen, shows, text, window, signIn, restart } = await openClient()
  await shows('拜访记录')
  expect(text()).not.toContain('客户公海')

  await screen.getByRole('button', { name: '设置' }).click()
  await screen.getByRole('button', { name: '移除拜访记录' }).click()
  await screen.getByRole('button', { name: '添加客户公海' }).click()
  // The exact name is needed because 移除客户公海 begins with the same words. The button's parent is the
  // tile to drag.
  await dragToLowerEdge(window(), screen.getByRole('button', { name: '移除客户', exact: true }).element().parentElement!)
  await screen.getByRole('button', { name: '完成' }).click()
  await shows('您好')
  await shows('客户公海')

  // With the local copy gone, the arrangement found after signing in has to come from the server.
  window().localStorage.clear()
  await restart()
  await signIn(manager, '杭州云杉机电有限公司')
  await shows('您好')
  await expect.poll(text).toMatch(/回款记录\s+客户\s+供应商\s+客户公海\s+设置/)
  expect(text()).not.toContain('拜访记录')
})

test('home apps that could not be saved wait for another try; who has left reads that once, with their name, and has the former ones', async () => {
  const { screen, shows, text, window } = await openClient()
  await screen.getByRole('button', { name: '设置' }).click()
  await screen.getByRole('button', { name: '移除拜访记录' }).click()
  const path = '/gw/userConfiguration/userConfigurationSave'
  await prepareReply({ path, reply: { error_code: 1, error_msg: '服务器忙' } })
  await screen.getByRole('button', { name: '完成' }).click()
  await shows('服务器忙')
  await prepareReply({ path, held: true })
  loseAnswer(window(), path)
  await screen.getByRole('button', { name: '完成' }).click()
  await isAsked(path)
  window().location.hash = '#/views/my/about'
  await shows('隐私')
  await releaseReply(path)
  // The bare error would appear soon after the release, so this gives it time to show. The report
  // that names the home apps comes later.
  await new Promise(resolve => setTimeout(resolve, 800))
  expect(text()).not.toContain('网络连接失败')
  await shows('“首页应用”提交时遇到问题：网络连接失败')
  await screen.getByRole('button', { name: '确认' }).click()
  window().location.hash = '#/views/testindex/index'
  await shows('拜访记录')
})

test('only the first entries of a large menu are asked about ahead; one further down is when it is opened', async () => {
  const { screen, shows, window } = await openClient('views/my/my')
  await shows('我的')
  // 24 modules stand before 客户, which makes it the 25th entry and puts it beyond the 20 that are
  // asked about ahead. Opening it brings the count to 21.
  const children = Array.from({ length: 24 }, (_, index) => ({ menuName: `e__${index}`, menuLabel: `模块${index}` }))
  const data = [{ menuName: 'all', menuLabel: '全部', children: [...children, { menuName: 'Account', menuLabel: '客户' }] }]
  await prepareReply({ path: '/gw/user/GetMenuV2', times: 9, reply: { data } })
  window().location.hash = '#/views/home/index'
  const learned = () => window().performance.getEntriesByType('resource').filter(({ name }) => name.includes('entitySetting')).length
  await expect.poll(learned).toBe(20)
  await screen.getByText('客户', { exact: true }).click()
  await shows('笔记录')
  await expect.poll(learned).toBe(21)
})

const titleBarHeight = 44

/** Holds a tile, moves it to the lower edge of the screen and lets it rest there; it stays in sight. */
async function dragToLowerEdge(window: Window, tile: Element) {
  const { left, top } = tile.getBoundingClientRect()
  // The pointer id and the horizontal position stay the same, so the events form one gesture that
  // moves straight down.
  const touch = (type: string, clientY: number) =>
    tile.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX: left + 20, clientY }))
  touch('pointerdown', top + 20)
  // The tile is moved only once it is marked as lifted; until then the press is not yet a drag.
  await expect.poll(() => tile.closest('.drag-sort__tile--lifted')).toBeTruthy()
  touch('pointermove', window.innerHeight - 60)
  await new Promise(resolve => setTimeout(resolve, 600))
  // After resting near the edge for 600 ms the tile must not have slipped under the title bar.
  expect(tile.getBoundingClientRect().top).toBeGreaterThan(titleBarHeight)
  touch('pointerup', window.innerHeight - 60)
}

test('home apps that are arranged again while the first change is being saved stay open, and both changes count', async () => {
  const { screen, shows, text, window, goBack } = await openClient()
  const save = screen.getByRole('button', { name: '完成' })
  await screen.getByRole('button', { name: '设置' }).click()
  await screen.getByRole('button', { name: '移除拜访记录' }).click()
  const path = '/gw/userConfiguration/userConfigurationSave'
  await prepareReply({ path, held: true })
  await save.click()
  await isAsked(path)
  window().location.hash = '#/views/news/index'
  await shows('消息')
  await goBack()
  await screen.getByRole('button', { name: '首页' }).click()
  await screen.getByRole('button', { name: '设置' }).click()
  await screen.getByRole('button', { name: '移除供应商' }).click()
  // The second change can be made during the first save but not sent yet, so the two saves cannot
  // overtake each other.
  await expect.element(save).toBeDisabled()
  await releaseReply(path)
  await save.click()
  await shows('您好')
  expect(text()).not.toMatch(/拜访记录|供应商/)
})

test.each([
  // Who saves these reads first what another phone has stored.
  ['cards', 'views/testindex/module_list', '/gw/userConfiguration/getUserConfigurationInfo'],
  ['drawn forms', 'renderer/views/vehicle/SelectLayout', '/gw/userrememberlayout/saveUserRememberlayout'],
])('%s that are opened again while they are being saved come as they were saved; a reload asks first', async (_what, page, path) => {
  const { screen, shows, window, goBack } = await openClient('views/my/my')
  const first = screen.getByRole('switch').first()
  const save = screen.getByRole('button', { name: '保存' })
  async function open() {
    // The page returns here by itself after an ordinary save, so `open` waits for that before it
    // sets the next hash.
    await expect.poll(() => window().location.hash).toBe('#/views/my/my')
    await shows('退出登录')
    window().location.hash = `#/${page}`
  }
  await open()
  await first.click()
  await save.click()
  await open()
  await expect.element(first).not.toBeChecked()
  await first.click()
  await prepareReply({ path, held: true })
  await save.click()
  await isAsked(path)
  // `dispatchEvent` returns false when a listener has cancelled the event, which is how a page has
  // the browser ask before a reload.
  expect(window().dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false)
  await goBack()
  await open()
  // The page is open again before the save has ended. This pause gives it time to show the older
  // state, in which the switch is off, before the reply arrives.
  await new Promise(resolve => setTimeout(resolve, 800))
  await releaseReply(path)
  await expect.element(first).toBeChecked()
})

test('while their menu fails, the next user sees nothing of the last one', async () => {
  const { screen, shows, text, signIn } = await openClient('views/home/index')
  await shows('销售订单')
  const paths = ['/gw/user/GetMenuV2', '/gw/userConfiguration/getUserConfigurationInfo', '/gw/panel/homedataboard']
  // The failures are prepared before signing out and for several requests each, so that a repeated
  // request does not fetch the menu after all.
  await Promise.all(paths.map(path => prepareReply({ path, times: 9, status: 500 })))
  await screen.getByRole('button', { name: '我的' }).click()
  await screen.getByText('退出登录').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await signIn(clerk)
  await shows('林晓雯，您好')
  await screen.getByRole('button', { name: '应用' }).click()
  await shows('没有加载成功')
  expect(text()).not.toContain('销售订单')
})

test('the contact book joins the apps as soon as the user wants it', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  await shows('联系人')
  // The contacts are in sight by now, so the missing entry is a matter of the setting and not of
  // loading.
  expect(text()).not.toContain('通讯录')
  window().location.hash = '#/views/my/setup'
  await screen.getByRole('switch', { name: '通讯录' }).click()
  window().history.back()
  await shows('联系人')
  await shows('通讯录')
})

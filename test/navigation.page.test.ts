/*
 * Drives a client through its address, its buttons and the browser's history, and checks which
 * page then shows. Setting location.hash opens a page, and history.back() goes the way back. The
 * tests wait for a text of the page before they go on, because a page appears some time after its
 * address is set.
 */
import { expect, test } from 'vitest'
import { openClient } from './client.ts'

test('a reload in the middle keeps the way back, and going back closes a dialog before its page', async () => {
  const { screen, shows, text, window } = await openClient('views/my/my')
  await shows('我的')
  window().location.hash = '#/views/demos/Demo'
  await shows('组件示例')
  window().location.reload()
  await shows('对话框与选择器')

  await screen.getByRole('button', { name: '询问' }).click()
  await shows('删除客户')
  // An open dialog takes a step of its own in the history, so this one closes it and leaves the
  // page beneath.
  window().history.back()
  await expect.poll(text).not.toContain('删除客户')
  await shows('对话框与选择器')

  await screen.getByRole('button', { name: '询问' }).click()
  await shows('删除客户')
  window().location.hash = '#/views/my/theme'
  await shows('切换主题')
  // The dialog goes with the page it was on, and leaves no step behind: going back once leads
  // straight to the demo page.
  await expect.poll(text).not.toContain('删除客户')
  window().history.back()
  await shows('对话框与选择器')

  window().history.back()
  await shows('我的')
  expect(window().location.hash).toBe('#/views/my/my')
})

test('a client that starts anew asks once about what was typed on any page, and else not at all', async () => {
  const { screen, shows, window, goBack } = await openClient('views/universal/detail/universal-control?entity=Product&name=产品')
  const name = screen.getByLabelText('产品名称')
  await name.fill('激光雷达')
  const changeTheme = async () => {
    window().location.hash = '#/views/my/theme'
    await screen.getByRole('button', { name: '主题 1' }).click()
    await screen.getByRole('button', { name: '确认' }).click()
  }
  await changeTheme()
  const question = screen.getByRole('dialog', { name: '温馨提示' })
  await question.getByRole('button', { name: '取消' }).click()
  await goBack()
  await expect.element(name).toHaveValue('激光雷达')

  await changeTheme()
  // A client that starts anew gets another document, so comparing it with this one tells whether
  // it did.
  const typed = window().document
  let browserAsks = false
  // Runs after the listeners that were added to the window before it, and so sees whether one of
  // them had the browser ask as well.
  window().addEventListener('beforeunload', ({ defaultPrevented }) => { browserAsks = defaultPrevented })
  await question.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => window().document !== typed).toBe(true)
  expect(browserAsks).toBe(false)
  await shows('切换主题')

  window().location.hash = '#/views/ai/index'
  const message = screen.getByRole('textbox')
  await message.fill('本月的销售额')
  await changeTheme()
  await question.getByRole('button', { name: '取消' }).click()
  await goBack()
  // An emptied field holds nothing to lose, so the client now restarts although nobody confirms.
  await message.fill('')
  const emptied = window().document
  await changeTheme()
  await expect.poll(() => window().document !== emptied).toBe(true)
})

// Each build merges and orders its files anew: whatever page comes first has to find all that it needs.
test.each([
  ['views/testindex/index', '，您好'],
  ['views/home/index', '销售订单'],
  ['views/agencyCenter/index', '审批'],
  ['views/my/my', '退出登录'],
  ['views/news/index', '条未读消息'],
  ['views/universal/home/universal-home?entity=Account&entityName=客户', '笔记录'],
  ['views/universal/detail/universal-control?entity=SalesOrder&name=销售订单', '下单日期'],
])('a start at %s opens that page', async (address, expected) => {
  const { shows, window } = await openClient(address)
  await shows(expected)
  expect(decodeURI(window().location.hash)).toBe(`#/${address}`)
})

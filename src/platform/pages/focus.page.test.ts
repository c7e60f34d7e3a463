/*
 * Checks in a real browser where the focus goes when dialogs, sheets and pages open over one
 * another, and where it returns when they close. One app is mounted for all tests: a home page
 * with a button for each kind of dialog, and a settings page to navigate to. The tests share that
 * app and the two refs that show its sheets, so each has to end with everything closed again.
 */
import { beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, defineComponent, h, nextTick, ref } from 'vue'
import { navigateTo, PageHost, startPages } from './index.ts'
import { isTyping } from './keyboard.ts'
import PopUp from '../PopUp.vue'
import { actionSheet, modal, pickDate, previewPictures, prompt, singlePullDown } from '../questions/index.ts'
import { scanCode } from '../scanner/index.ts'
import { toast } from '../toast.ts'

const sheet = ref(false)
const inner = ref(false)

/**
 * Each key is a button's label and also the name of a test case, so an entry added here is tested
 * without further work.
 */
const kinds: Record<string, () => unknown> = {
  问题: () => modal({ title: '删除吗？' }),
  输入: () => prompt({ title: '原因' }),
  操作: () => actionSheet(['编辑', '删除']),
  选择: () => singlePullDown({ columns: [['杭州', '宁波']] }),
  日期: () => pickDate({ fields: 'day' }),
  图片: () => previewPictures(['data:image/gif;base64,R0lGODlhAQABAAAAACw=']),
  扫码: () => scanCode(),
  面板: () => { sheet.value = true },
}

const button = (name: string, onClick: () => unknown) => h('button', { onClick }, name)

const Sample = defineComponent(() => () => h('div', [
  ...Object.entries(kinds).map(([name, open]) => button(name, open)),
  h(PopUp, { 'show': sheet.value, 'onUpdate:show': (shown: boolean) => { sheet.value = shown }, 'title': '筛选' }, () => [
    button('还有', () => { inner.value = true }),
    button('问问', () => modal({ title: '真的？' })),
    button('设置', () => navigateTo({ path: 'settings' })),
  ]),
  h(PopUp, { 'show': inner.value, 'onUpdate:show': (shown: boolean) => { inner.value = shown }, 'title': '客户' }, () => '杭州'),
]))

const Settings = defineComponent(() => () => h('p', '字段'))

beforeAll(() => {
  startPages([{ path: 'home', title: '首页' }, { path: 'settings', title: '设置' }], { home: () => 'home' })
  document.body.innerHTML = '<div id="app" style="position: fixed; inset: 0"></div>'
  createApp(PageHost, { name: 'TIV', load: (path: string) => path === 'home' ? Sample : Settings }).mount('#app')
})

/**
 * Queries by role pass over what is `aria-hidden`. An empty result therefore means that a dialog
 * covers the button, though it is still in the document.
 */
const named = (name: string) => page.getByRole('button', { name, exact: true })
const dialog = (name?: string) => page.getByRole('dialog', { name })
const isAt = (name: string) => expect.element(named(name)).toHaveFocus()

/**
 * Enter on a focused button makes that button the opener which `holdFocus` remembers and returns
 * to.
 */
async function press(name: string) {
  named(name).element().focus()
  await userEvent.keyboard('{Enter}')
}

test.each(Object.keys(kinds))('keys and screen readers stay in what "%s" opens, and are back at the button afterwards', async name => {
  await press(name)
  await expect.element(dialog()).toBeVisible()
  const isInside = () => dialog().element().contains(document.activeElement)
  // `holdFocus` waits a tick before it moves the focus, hence the polling.
  await expect.poll(isInside).toBe(true)
  const [text] = dialog().element().querySelectorAll('input')
  if (text) expect(document.activeElement).toBe(text)
  expect(named(name).elements()).toEqual([])

  // `besides` leaves toasts out of what it hides, so this one must be found by its role while the
  // dialog is open.
  toast('没有网络')
  await expect.element(page.getByRole('status').filter({ hasText: '没有网络' })).toBeVisible()
  // Going back comes first: from the dialog itself or its first control, Shift+Tab must land on
  // the last one. The Tabs that follow cross the end in the other direction.
  for (const keys of ['{Shift>}{Tab}{/Shift}', '{Shift>}{Tab}{/Shift}', '{Tab}', '{Tab}', '{Tab}', '{Tab}']) {
    await userEvent.keyboard(keys)
    expect(isInside()).toBe(true)
  }
  await userEvent.keyboard('{Escape}')
  await isAt(name)
})

test('whoever taps sees no ring around what has the focus again, even if they have just typed', async () => {
  // Doubling the pseudo-class outweighs ordinary style rules, but not the inline outline that
  // `focusOn` sets. So the ring is missing only where that was set.
  document.body.append(Object.assign(document.createElement('style'), { textContent: 'button:focus-visible:focus-visible { outline: solid }' }))
  const ring = () => getComputedStyle(named('输入').element()).outlineStyle
  await named('输入').click()
  await userEvent.keyboard('太贵')
  await named('确定').click()
  await isAt('输入')
  expect(ring()).toBe('none')
  // Leaving the button fires `blur`, which removes the inline outline; coming back by key then
  // shows the ring.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Tab}')
  expect(ring()).toBe('solid')
})

test('what lies above a sheet, or is opened from it, leads back into it', async () => {
  await press('面板')
  for (const [name, above] of [['还有', '客户'], ['问问', '真的？']] as const) {
    await press(name)
    await expect.element(dialog(above)).toBeVisible()
    expect(named(name).elements()).toEqual([])
    // Steps back through the layer's history entry, where the other tests use Escape or change the
    // ref.
    history.back()
    await isAt(name)
  }
  await press('设置')
  await expect.element(page.getByText('字段')).toBeVisible()
  await expect.poll(() => document.activeElement?.ariaLabel).toBe('设置')
  history.back()
  // The sheet stayed open beneath the settings page, so the focus returns to the button inside it,
  // and Escape then closes the sheet itself.
  await isAt('设置')
  await userEvent.keyboard('{Escape}')
  await isAt('面板')
})

test('a panel takes no taps while it closes', async () => {
  await press('面板')
  await expect.element(dialog('筛选')).toBeVisible()
  // Fetched while the panel is still open, because a query by role might not find it once closing
  // has begun.
  const settings = named('设置').element() as HTMLElement
  sheet.value = false
  await nextTick()
  // `click()` does no hit testing, so `pointer-events: none` alone would not stop it.
  settings.click()
  await expect.element(dialog('筛选')).not.toBeInTheDocument()
  expect(page.getByText('字段').elements()).toEqual([])
})

test('a tap beside a panel closes it; a double tap that puts away the keyboard does not', async () => {
  await press('面板')
  await expect.element(dialog('筛选')).toBeVisible()
  await expect.poll(() => document.querySelector('.van-fade-enter-active')).toBeNull()
  const beside = document.querySelector<HTMLElement>('.van-overlay:not([style*="display: none"])')!
  // Stands in for a real keyboard. The first tap finds it open, the second finds it gone but
  // follows at once, and neither may close the panel.
  isTyping.value = true
  beside.click()
  isTyping.value = false
  beside.click()
  expect(sheet.value).toBe(true)
  // After this pause the same tap counts as a new one.
  await new Promise(resolve => setTimeout(resolve, 650))
  beside.click()
  await expect.element(dialog('筛选')).not.toBeInTheDocument()
})

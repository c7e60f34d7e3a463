/*
 * Drives `loadPart` through its failures in a browser page. Both tests let a load fail with
 * `missing`, choose through `answer` what the server seems to say, and then check the returned
 * value and what the user sees.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp } from 'vue'
import { loadPart, PageHost } from './index.ts'

beforeAll(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  document.body.innerHTML = '<div id="app" style="position: fixed; inset: 0"></div>'
  createApp(PageHost, { name: 'TIV', load: () => Promise.reject(new Error('no pages here')) }).mount('#app')
})

/**
 * Builds a new Response for each call, because a body can be read once and every check of the
 * server reads it.
 */
const answer = (text: string) => vi.spyOn(window, 'fetch').mockImplementation(async () => new Response(text))
const clientPage = '<div id="splash"></div>'

const missing = () => Promise.reject(new TypeError('No such file'))

test('a part that got lost is asked for once more if the server answers, not if only a Wi-Fi does', async () => {
  const load = vi.fn(async () => '筛选').mockImplementationOnce(missing)
  answer(clientPage)
  expect(await loadPart(load)).toBe('筛选')
  answer('请登录无线网络')
  // The mock fails once and would succeed on a second call, so null shows that no second call was
  // made.
  expect(await loadPart(load.mockImplementationOnce(missing))).toBeNull()
  await expect.element(page.getByText('网络连接失败')).toBeVisible()
})

test('an older client offers once to load itself anew, however much it lacks; whoever goes on is asked again only after a tap', async () => {
  answer(clientPage)
  const dialogs = page.getByRole('dialog', { name: '温馨提示' })
  const needUnasked = () => loadPart(missing, { isAwaited: false })
  // The three failures overlap: the first to offer opens the dialog, and the others find its text
  // already shown.
  await Promise.all([needUnasked(), loadPart(missing), needUnasked()])
  await expect.element(dialogs.getByRole('button', { name: '重新加载' })).toBeVisible()
  await page.getByRole('button', { name: '以后再说' }).click()
  await expect.element(dialogs).not.toBeInTheDocument()
  await needUnasked()
  expect(dialogs.elements()).toEqual([])
  await loadPart(missing)
  await expect.element(dialogs).toBeVisible()
})

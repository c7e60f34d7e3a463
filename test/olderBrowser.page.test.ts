/*
 * Opens the client in browsers at the edge of what it supports: one that lacks newer functions,
 * one that is refused, and one that recolours pages. The first has to work from signing in to a
 * form, the second may draw nothing but the notice.
 */
import { expect, onTestFinished, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { clerk, openClient } from './client.ts'

test('a browser without the functions of later years signs in, lists records and opens a form', async () => {
  const { signIn, screen, shows, window } = await openClient('', { user: null, browser: 'older' })
  await signIn(clerk)
  await shows('待办')
  window().location.hash = '#/views/universal/home/universal-home?entity=SalesOrder&entityName=销售订单'
  await shows('订单编号')
  await screen.getByRole('button', { name: '新增' }).click()
  await expect.element(screen.getByRole('button', { name: '保存' })).toBeVisible()
  await shows('订单明细')
})

test('a browser that is too old is told so, and starts nothing', async () => {
  const { shows, window } = await openClient('', { browser: 'tooOld' })
  await shows('这个浏览器太旧')
  expect(window().document.getElementById('app')?.childElementCount ?? 0).toBe(0)
})

test('a browser that darkens pages by itself leaves the light client as it is', async () => {
  // Without an argument, both overrides are lifted again. They belong to the browser and would
  // otherwise outlast the test.
  const darken = async (enabled?: boolean) => {
    await cdp().send('Emulation.setAutoDarkModeOverride', { enabled })
    await cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value: enabled ? 'dark' : '' }] })
  }
  onTestFinished(() => darken())
  await darken(true)
  const { shows, window } = await openClient()
  await shows('本月订单金额')
  const { body } = window().document
  // The browser's own colour of paper.
  body.style.background = 'canvas'
  // The system colour follows the colour scheme in use, so white shows that the page kept to the
  // light one.
  expect(window().getComputedStyle(body).backgroundColor).toBe('rgb(255, 255, 255)')
})

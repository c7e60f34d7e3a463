/*
 * Opens the real dialog in a browser and answers it by clicking, to check the button order per
 * system, the callback that runs and the promise's result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp } from 'vue'
import { communalModalBox } from './globalData.ts'
import { PageHost } from '@/platform/index.ts'

beforeEach(() => {
  document.body.innerHTML = '<div id="app" style="position: fixed; inset: 0"></div>'
  // The loader rejects, so the dialog has to appear without any page.
  createApp(PageHost, { name: 'TIV', load: () => Promise.reject(new Error('no pages here')) }).mount('#app')
})

afterEach(() => vi.restoreAllMocks())

const left = (name: string) => page.getByRole('button', { name }).element().getBoundingClientRect().left

test.each([
  { system: 'Android', first: '确认', second: '取消' },
  { system: 'iPhone', first: '取消', second: '确认' },
])('on $system the first button is $first, and each runs what belongs to it', async ({ system, first, second }) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(system)
  const pressed: string[] = []
  const ask = () => communalModalBox({
    content: '继续？',
    confirmCallback: () => pressed.push('确认'),
    cancelCallback: () => pressed.push('取消'),
  })
  for (const name of [first, second]) {
    // Not awaited yet: the promise settles only after the click below.
    const answer = ask()
    await expect.element(page.getByRole('button', { name })).toBeVisible()
    expect(left(first)).toBeLessThan(left(second))
    await page.getByRole('button', { name }).click()
    expect(await answer).toBe(name === '确认')
    // The first dialog must be gone before the second round, which looks for buttons with the same
    // names.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  }
  // Both rounds share this list, so a callback that ran twice or for the wrong button would show.
  expect(pressed).toEqual([first, second])
})

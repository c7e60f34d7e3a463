import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { isTyping, watchKeyboard } from './keyboard.ts'

test('the keyboard is open while a field has the focus and much of the screen is gone', async () => {
  document.body.innerHTML = '<input>'
  watchKeyboard()
  await page.viewport(375, 476)
  expect(isTyping.value).toBe(false)
  await page.viewport(375, 812)
  document.querySelector('input')!.focus()
  await page.viewport(375, 476)
  await expect.poll(() => isTyping.value).toBe(true)
  await page.viewport(375, 740)
  await expect.poll(() => isTyping.value).toBe(false)
  await page.viewport(375, 812)
})

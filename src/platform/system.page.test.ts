/*
 * Takes the clipboard away and copies from a real click, so that `copyText` has to go through its
 * selected text field.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { copyText } from './system.ts'

test('a text can be copied where the address is not secure and browsers offer no clipboard', async () => {
  const clipboard = vi.spyOn(Navigator.prototype, 'clipboard', 'get').mockReturnValue(undefined as never)
  const button = document.body.appendChild(document.createElement('button'))
  onTestFinished(() => {
    clipboard.mockRestore()
    button.remove()
  })
  // The field is gone again before `copyText` resolves, so its text is read while the copy event
  // passes.
  const copied = new Promise(resolve => document.addEventListener('copy', ({ target }) => resolve((target as HTMLTextAreaElement).value), { once: true }))
  // Browsers tie `execCommand('copy')` to a user's action, hence the call inside the click
  // handler.
  const result = new Promise(resolve => { button.onclick = () => resolve(copyText('客户资料')) })
  await userEvent.click(button)
  expect([await result, await copied]).toEqual([true, '客户资料'])
  expect(document.querySelector('textarea')).toBeNull()
})

/*
 * Drives the field through the browser's input-method commands under an Android user agent,
 * checking the model during composition and the text after the commit.
 */
import { expect, test, vi } from 'vitest'
import { cdp, page } from 'vitest/browser'
import { createApp, h, ref } from 'vue'
import TypedValue from './TypedValue.vue'

test('on Android, sums follow a number that is being composed, and the keyboard writes none of it twice', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android')
  const value = ref('')
  createApp(() => h(TypedValue, {
    control: { name: 'amount', entity: 'Account', label: '金额', type: 'decimal', g_value: value.value },
    // The parent turns the full-width ２ into 2, so the value handed back differs from the text
    // being composed: ２5 returns as 25.
    onChange: (text: string) => { value.value = text.replace('２', '2') },
  })).mount(document.body.appendChild(document.createElement('div')))

  const field = page.getByRole('textbox')
  await field.click()
  for (const text of ['２', '２5']) await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  expect(value.value).toBe('25')
  await cdp().send('Input.insertText', { text: '２5' })
  await expect.element(field).toHaveValue('25')
})

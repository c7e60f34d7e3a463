/*
 * Checks how the client notices the phone's keyboard from the height of the viewport, and when a
 * word still being composed reaches the model. The second test also relies on the page host, since
 * the field and its button are drawn as a page.
 */
import { expect, test, vi } from 'vitest'
import { cdp, page } from 'vitest/browser'
import { createApp, h, ref, vModelText, withDirectives } from 'vue'
import { PageHost, startPages } from './index.ts'
import { isTyping, watchKeyboard } from './keyboard.ts'

test('the keyboard is open while a field has the focus and much of the screen is gone', async () => {
  document.body.innerHTML = '<input>'
  watchKeyboard()
  await page.viewport(375, 476)
  expect(isTyping.value).toBe(false)
  // Makes 812 the full height for this width. With the field focused, 476 then leaves 336 pixels
  // missing, more than the limit of 140; 740 leaves only 72, as a browser's bar might, and counts
  // as no keyboard.
  await page.viewport(375, 812)
  document.querySelector('input')!.focus()
  await page.viewport(375, 476)
  await expect.poll(() => isTyping.value).toBe(true)
  await page.viewport(375, 740)
  await expect.poll(() => isTyping.value).toBe(false)
  await page.viewport(375, 812)
})

test('a word that is being composed counts when something is tapped, and on Android at once', async () => {
  const text = ref('')
  const Form = () => [
    withDirectives(h('input', { 'onUpdate:modelValue': (typed: string) => { text.value = typed } }), [[vModelText, text.value]]),
    h('button', { onMousedown: (event: Event) => event.preventDefault() }, '保存'),
  ]
  startPages([{ path: 'form', title: '表单' }], { home: () => 'form' })
  document.body.innerHTML = '<div id="app" style="position: fixed; inset: 0"></div>'
  createApp(PageHost, { name: 'TIV', load: () => Form }).mount('#app')

  const compose = (word: string) => cdp().send('Input.imeSetComposition', { text: word, selectionStart: word.length, selectionEnd: word.length })
  await page.getByRole('textbox').click()
  await compose('To')
  // Vue's text model ignores input between the start and end of a composition.
  expect(text.value).toBe('')
  await page.getByRole('button', { name: '保存' }).click()
  expect(text.value).toBe('To')

  await page.getByRole('textbox').fill('')
  // On Android `startWord` keeps the start of the composition from Vue, so each change counts
  // without a tap.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android')
  await compose('To')
  await compose('Tom')
  expect(text.value).toBe('Tom')
})

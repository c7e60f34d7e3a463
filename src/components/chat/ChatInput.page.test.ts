/*
 * Mounts the component with a ready text and checks that an Enter key press sends it only when no
 * word is being composed.
 */
import { expect, test } from 'vitest'
import { createApp, h } from 'vue'
import ChatInput from './ChatInput.vue'

test.each([
  ['while a word is being composed', { isComposing: true }, 0],
  ['that ends a word in Safari', { keyCode: 229 }, 0],
  ['after that', {}, 1],
])('the Enter key %s', (_when, how, expected) => {
  // No wait is needed: `dispatchEvent` runs its listeners before it returns.
  let sent = 0
  const box = document.createElement('div')
  createApp({ render: () => h(ChatInput, { modelValue: '你好', hint: '', busy: false, ready: true, onSend: () => sent++ }) }).mount(box)
  box.querySelector('textarea')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ...how }))
  expect(sent).toBe(expected)
})

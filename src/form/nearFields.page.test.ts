/*
 * Mounts a form of 100 text fields in a real browser, inside a box 600 pixels high, and follows
 * which of them are drawn as inputs. The steps share one form: what an earlier step has drawn
 * stays drawn for the later ones.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, effectScope, h, nextTick } from 'vue'
import { newControl, newSection } from './controls.ts'
import { createForm } from './form.ts'
import FormBody from './FormBody.vue'
import FormSection from './FormSection.vue'

test('the last fields of a long form are texts until somebody comes near, can be typed in from the keyboard, and then stay', async () => {
  const form = effectScope().run(createForm)!
  const controls = Array.from({ length: 100 }, (_, index) => newControl({ name: `f${index}`, label: `字段${index}`, type: 'text' }))
  form.sections = [newSection('产品', controls)]
  const box = document.body.appendChild(document.createElement('div'))
  box.style.cssText = 'height: 600px; overflow: auto'
  const app = createApp({ render: () => h(FormBody, { form }, () => h(FormSection, { section: form.sections[0]! })) })
  app.mount(box)
  const isTyped = (index: number) => page.getByRole('textbox', { name: `字段${index}`, exact: true }).elements().length > 0

  // The first 40 fields are drawn at once, so index 39 is the last of them.
  await expect.poll(() => isTyped(39)).toBe(true)
  expect([isTyped(70), isTyped(99)]).toEqual([false, false])
  controls[80]!.mistake = '太长'
  await nextTick()
  const marked = box.querySelector<HTMLInputElement>('[aria-invalid=true] input')!
  // Scrolling along would bring fields near the screen, and they would be drawn for that reason
  // instead.
  marked.focus({ preventScroll: true })
  controls[80]!.mistake = undefined
  await nextTick()
  // Without its mistake the field must remain the same element, or the focus would be lost.
  expect(document.activeElement).toBe(marked)

  page.getByRole('button', { name: '字段99' }).element().focus({ preventScroll: true })
  await expect.poll(() => document.activeElement?.matches('label:last-child > input')).toBe(true)

  box.scrollTop = box.scrollHeight * 0.7
  await expect.poll(() => isTyped(70)).toBe(true)
  app.unmount()
  box.remove()
})

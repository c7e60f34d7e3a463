/*
 * Mounts a form with one group of lines in the browser and checks what copying a line does while a
 * planned answer about its price is still to come. Fake timers and a promise that the test
 * resolves itself decide when that answer arrives. The steps build on each other: each count of
 * lines includes the copies made before.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, effectScope, h } from 'vue'
import { newControl } from './controls.ts'
import { createForm } from './form.ts'
import FormBody from './FormBody.vue'
import FormLines from './FormLines.vue'
import { createLines } from './lines.ts'
import QuestionHost from '@/platform/questions/QuestionHost.vue'

afterEach(() => { vi.useRealTimers() })

test('a copy has the price that its product has yet to bring, and nothing that is typed until then; where that takes too long, its user decides', async () => {
  vi.useFakeTimers()
  const form = effectScope().run(createForm)!
  const newControls = () => ['数量', '单价'].map(label => newControl({ name: label, label, type: 'text', req: true }))
  const group = createLines(form, { title: '明细', newControls })
  form.groups = [group]
  const line = group.add()
  // Each `choose` puts its own resolver here, so a call reaches only the latest question.
  let arrive = () => {}
  function choose(price: string) {
    const arrived = new Promise<void>(resolve => { arrive = resolve })
    let tries = 0
    form.plan('price', 0, async () => {
      await arrived
      // The first answer gets lost.
      return ++tries === 1 ? null : () => form.change({ field: '单价', line: line.key }, price)
    }, '产品')
  }
  document.body.innerHTML = '<div id="phone"></div>'
  createApp({ render: () => [h(FormBody, { form }, () => h(FormLines, { group })), h(QuestionHost)] }).mount('#phone')
  const tap = (name: string) => (page.getByRole('button', { name }).first().element() as HTMLElement).click()
  const lines = () => group.list.map(({ controls }) => controls.map(({ g_value }) => g_value).join(' × '))

  choose('1178')
  await userEvent.type(page.getByRole('textbox', { name: '数量' }), '7')
  tap('复制')
  // The page has moved under the finger of those who tap twice.
  tap('新增一项')
  // The 9 must not get into the quantity: both lines still hold 7 below.
  await userEvent.keyboard('9')
  await vi.advanceTimersByTimeAsync(1000)
  tap('复制')
  await expect.element(page.getByRole('status')).toHaveTextContent('复制布局中')
  arrive()
  await vi.advanceTimersByTimeAsync(0)
  // No time has passed since the copy appeared, so this tap must add no third line.
  tap('新增一项')
  expect(lines()).toEqual(['7 × 1178', '7 × 1178'])

  // The second time, the form has gone out before they decide.
  for (const [decision, isOut] of [['返回', false], ['仍然继续', true], ['仍然继续', false]] as const) {
    // Nobody calls `arrive` for 1860, so the question stays open and the last copy still shows
    // 1178.
    choose('1860')
    await vi.advanceTimersByTimeAsync(1000)
    tap('复制')
    await vi.advanceTimersByTimeAsync(4000)
    expect(lines()).toHaveLength(2)
    // Going on adds a line only while the form is not out: of three rounds, just the last one
    // does.
    form.isOut = isOut
    tap(decision)
    await vi.advanceTimersByTimeAsync(0)
    form.isOut = false
  }
  await expect.poll(lines).toEqual(['7 × 1178', '7 × 1178', '7 × 1178'])

  await vi.advanceTimersByTimeAsync(1000)
  tap('复制')
  group.remove(line)
  await vi.advanceTimersByTimeAsync(4000)
  // Three lines less the removed one: the waiting copy must not appear once its source is gone.
  expect(lines()).toHaveLength(2)
})

import { expect, onTestFinished, test } from 'vitest'
import { createApp, h, ref } from 'vue'
import CategoryStrip from './CategoryStrip.vue'
import { watchTaps } from '@/platform/pages/taps.ts'

test('two quick taps choose one label, though the strip moves under the finger; whoever taps elsewhere, or uses keys, chooses another one', async () => {
  const place = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => place.remove())
  place.style.width = '200px'
  watchTaps(place)
  const chosen = ref(0)
  createApp(() => h(CategoryStrip, {
    labels: Array.from({ length: 9 }, (_, index) => `分类${index}`), chosen: chosen.value, onChange: index => { chosen.value = index },
  })).mount(place)
  const strip = place.querySelector('nav')!
  let time = 0
  const tap = (clientX: number) => document.elementFromPoint(clientX, 20)!.dispatchEvent(
    Object.defineProperty(new MouseEvent('click', { bubbles: true, detail: 1, clientX, clientY: 20 }), 'timeStamp', { value: time += 200 }))
  const moves = () => new Promise(resolve => strip.addEventListener('scroll', resolve, { once: true }))

  tap(180)
  const first = chosen.value
  await moves()
  strip.scrollLeft = strip.scrollWidth
  tap(183)
  expect(chosen.value).toBe(first)
  tap(100)
  const other = chosen.value
  expect(other).toBeGreaterThan(first)
  for (const index of [2, 3]) (strip.children[index] as HTMLElement).click()
  expect(chosen.value).toBe(3)
})

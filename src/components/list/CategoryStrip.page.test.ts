/*
 * Runs the strip in a real page, 200 pixels wide so that its nine labels overflow and it has to
 * scroll. The parent holds the choice and hands it back as a prop, which closes the loop that
 * moves the strip.
 */
import { expect, onTestFinished, test } from 'vitest'
import { createApp, h, ref } from 'vue'
import CategoryStrip from './CategoryStrip.vue'
import { createFinger } from '../../../test/finger.ts'

test('two quick taps choose one label, though the strip moves under the finger; whoever taps elsewhere, or uses keys, chooses another one', async () => {
  const place = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => place.remove())
  place.style.width = '200px'
  const chosen = ref(0)
  createApp(() => h(CategoryStrip, {
    labels: Array.from({ length: 9 }, (_, index) => `分类${index}`), chosen: chosen.value, onChange: index => { chosen.value = index },
  })).mount(place)
  const strip = place.querySelector('nav')!
  const finger = createFinger()
  const tap = (x: number) => finger([x, 20])
  const moves = () => new Promise(resolve => strip.addEventListener('scroll', resolve, { once: true }))

  // Not awaited, so that the listener for the scroll is in place before the strip moves.
  void tap(180)
  const first = chosen.value
  await moves()
  strip.scrollLeft = strip.scrollWidth
  await tap(183)
  expect(chosen.value).toBe(first)
  await tap(100)
  const other = chosen.value
  expect(other).toBeGreaterThan(first)
  // `click()` sends no pointer events, as with keys, so both clicks count, however quickly they
  // follow.
  for (const index of [2, 3]) (strip.children[index] as HTMLElement).click()
  expect(chosen.value).toBe(3)
})

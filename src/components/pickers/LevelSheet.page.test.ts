/*
 * Taps the same spot twice, with a different wait each time, and reads from the path of chosen
 * levels whether the second tap counted.
 */
import { expect, onTestFinished, test } from 'vitest'
import { createApp } from 'vue'
import LevelSheet from './LevelSheet.vue'
import { createFinger } from '../../../test/finger.ts'

test.each([
  ['who taps twice chooses one level', 200, '浙江省 请选择'],
  ['who knows the way taps on at the same place', 300, '浙江省 杭州市 请选择'],
])('%s', async (_name, wait, expected) => {
  const levels = ['浙江省', '杭州市', '西湖区']
  const host = document.body.appendChild(document.createElement('div'))
  // Each id is its parent's with a slash added, so its length gives the level: '/' loads 杭州市.
  const load = async (id: string) => [{ id: `${id}/`, name: levels[id.length]! }]
  const app = createApp(LevelSheet, { open: true, load })
  onTestFinished(() => {
    app.unmount()
    host.remove()
  })
  app.mount(host)
  const option = () => document.querySelector('.level-sheet__options button')!
  await expect.poll(() => option()?.textContent.trim()).toBe('浙江省')
  // While the sheet still slides in, the option would move away from under the tap.
  await expect.poll(() => document.getAnimations().length).toBe(0)
  const tap = createFinger()
  await tap(option())
  await expect.poll(() => option().textContent.trim()).toBe('杭州市')
  await tap(option(), wait)
  // An ignored tap changes nothing that could be polled for, so a wrong choice gets time to show.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect([...document.querySelectorAll('.level-sheet__way button')].map(button => button.textContent).join(' ')).toBe(expected)
})

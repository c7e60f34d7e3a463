import { expect, test } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import OperateButton from './OperateButton.vue'

test('ten entries stay on the page wherever the button was dropped; a tap elsewhere closes them', async () => {
  document.body.innerHTML = `<div id="phone" style="position: fixed; inset: 0;
    --tap: 44px; --row: 52px; --title-bar-height: 44px; --space-1: 4px; --space-2: 8px; --space-4: 16px"></div>`
  const list = Array.from({ length: 10 }, (_, index) => ({ name: `操作${index}` }))
  createApp(() => h(OperateButton, { list })).mount('#phone')
  const button = document.querySelector<HTMLElement>('[aria-label=更多操作]')!
  const entries = () => [...document.querySelectorAll('nav button')].map(entry => entry.getBoundingClientRect())
  // Events made by a script belong to no active pointer, for which the browser's own method would
  // throw.
  button.setPointerCapture = () => {}
  const point = (type: string, clientX: number, clientY: number) =>
    button.dispatchEvent(new PointerEvent(type, { clientX, clientY, bubbles: true }))

  for (const [x, y] of [[20, 10], [360, 10], [20, 400], [360, 800]] as const) {
    const { left, top } = button.getBoundingClientRect()
    point('pointerdown', left, top)
    point('pointermove', x, y)
    await nextTick()
    point('pointerup', x, y)
    await nextTick()
    // A new press comes before the click, as in a real tap, so that the click does not count as
    // the end of the drag.
    point('pointerdown', x, y)
    button.click()
    await nextTick()
    expect(entries()).toHaveLength(10)
    for (const entry of entries()) {
      expect(entry.top).toBeGreaterThan(44)
      expect(entry.bottom).toBeLessThan(innerHeight)
      expect(entry.left).toBeGreaterThan(0)
      expect(entry.right).toBeLessThan(innerWidth)
    }
    document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    await nextTick()
    expect(button.ariaExpanded).toBe('false')
  }
})

/*
 * Turns places on the screen into mouse events whose time stamps come from a clock of its own.
 * That clock stands still between taps and moves on by exactly the wait of each tap, so the time
 * between two taps does not depend on how long the test takes.
 */
import { onTestFinished, vi } from 'vitest'
import { watchTaps } from '@/platform/pages/taps.ts'

let time = performance.now()

/** Taps at places of the screen, each some milliseconds after the one before, however fast the machine is. */
export function createFinger() {
  watchTaps()
  // The clock is shared by all fingers of the module, so this second keeps a new one's first tap
  // apart from the last tap of the one before.
  time += 1000
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => time)
  onTestFinished(() => clock.mockRestore())

  return async (place: Element | readonly [x: number, y: number], wait = 200) => {
    time += wait
    const box = place instanceof Element && place.getBoundingClientRect()
    const [clientX, clientY] = box ? [box.x + box.width / 2, box.y + box.height / 2] : place as readonly [number, number]
    const target = document.elementFromPoint(clientX, clientY)!
    for (const type of ['mousedown', 'mouseup', 'click']) {
      const event = new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1, clientX, clientY })
      // The time stamp of an event can only be read, so an own property has to cover the inherited
      // one.
      target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: time }))
    }
    // A timeout of zero lets handlers that were put off run before the caller looks at the result.
    await new Promise(resolve => setTimeout(resolve))
  }
}

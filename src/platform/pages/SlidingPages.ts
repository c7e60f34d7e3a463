import { type FunctionalComponent, getTransitionRawChildren, setTransitionHooks, type TransitionHooks } from 'vue'
import { hideCovered, motion } from './stack.ts'

const isCalm = matchMedia('(prefers-reduced-motion: reduce)')
const aside = { transform: 'translateX(100%)' }
/** With an open end, the browser would work out each step on the page's own thread. */
const inPlace = { transform: 'none' }

async function slide(frame: HTMLElement, path: Keyframe[]) {
  frame.toggleAttribute('data-slides', true)
  // Rejects for a frame that is hidden on its way: that has arrived, too.
  await frame.animate(path, { duration: 240, easing: 'cubic-bezier(0.2, 0.8, 0.3, 1)' }).finished.catch(() => {})
  frame.toggleAttribute('data-slides', false)
}

const left = new WeakMap<HTMLElement, Promise<void>>()

/** Once, also where the page stays out of sight until its work has ended. */
export function slideOut(frame: HTMLElement): Promise<void> {
  const leaving = left.get(frame) ?? (motion.value === 'closes' && !isCalm.matches ? slide(frame, [inPlace, aside]) : Promise.resolve())
  left.set(frame, leaving)
  return leaving
}

const hooks: TransitionHooks<HTMLElement> = {
  mode: 'default',
  persisted: false,
  beforeEnter() {},
  async enter(frame) {
    if (motion.value !== 'opens') return
    // One that does not move keeps the second tap of a double tap away for as long: it would decide something here.
    await slide(frame, [isCalm.matches ? inPlace : aside, inPlace])
    // The next page may have come over this one meanwhile: that is still sliding.
    if (!frame.ariaHidden) hideCovered()
  },
  async leave(frame, remove) {
    // Vue does not update a leaving page any more.
    frame.ariaHidden = 'true'
    await slideOut(frame)
    remove()
  },
  clone: () => hooks,
}

/** Moves pages in and out. Vue's `TransitionGroup` would have the styles of all pages worked out twice more at each change. */
export const SlidingPages: FunctionalComponent = (_props, { slots }) => {
  const frames = getTransitionRawChildren(slots.default!())
  for (const frame of frames) setTransitionHooks(frame, hooks)
  return frames
}

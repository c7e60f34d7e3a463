import { type FunctionalComponent, getTransitionRawChildren, setTransitionHooks, type TransitionHooks } from 'vue'
import { hideCovered, motion } from './stack.ts'

const isCalm = matchMedia('(prefers-reduced-motion: reduce)')
const aside = { transform: 'translateX(100%)' }
/** Where it is left open, the browser works out each step of the way on the page's own thread. */
const inPlace = { transform: 'none' }

async function slide(frame: HTMLElement, path: Keyframe[]) {
  if (isCalm.matches) return
  frame.toggleAttribute('data-slides', true)
  // A frame that is hidden on its way has arrived, too.
  await frame.animate(path, { duration: 240, easing: 'cubic-bezier(0.2, 0.8, 0.3, 1)' }).finished.catch(() => {})
  frame.toggleAttribute('data-slides', false)
}

const hooks: TransitionHooks<HTMLElement> = {
  mode: 'default',
  persisted: false,
  beforeEnter() {},
  async enter(frame) {
    if (motion.value !== 'opens') return
    await slide(frame, [aside, inPlace])
    // The next page may be on its way already.
    if (!frame.ariaHidden) hideCovered()
  },
  async leave(frame, remove) {
    // Vue draws a leaving page no more.
    frame.ariaHidden = 'true'
    if (motion.value === 'closes') await slide(frame, [inPlace, aside])
    remove()
  },
  clone: () => hooks,
}

/** Moves pages in and out. Vue's own group for this works out the styles of all pages twice more at each change. */
export const SlidingPages: FunctionalComponent = (_props, { slots }) => {
  const frames = getTransitionRawChildren(slots.default!())
  for (const frame of frames) setTransitionHooks(frame, hooks)
  return frames
}

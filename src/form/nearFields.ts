import { inject, type InjectionKey, nextTick, onBeforeUnmount, provide, shallowReactive, type VNode } from 'vue'
import type { FormControl } from '@/fields/control.ts'

/** More than two screens of them. */
const atOnce = 40

/** How far from the screen fields are drawn, in pixels. Browsers that do not know it for what scrolls draw them as they appear. */
const reach = '1000px'

/**
 * The fields of a long form that are drawn with all that one needs to fill them in: the first ones, those that the user
 * comes near, and those with a mistake. The others stand there as texts.
 */
export interface NearFields {
  has: (control: FormControl) => boolean
  /** A field that stands there as a text. */
  follow: (text: VNode, control: FormControl) => void
  /** The keyboard, or a screen reader, has come to such a text: the field takes its place. */
  enter: (event: Event, control: FormControl) => Promise<void>
}

const nearKey: InjectionKey<NearFields> = Symbol('near')
export const useNearFields = () => inject(nearKey, null)

export function provideNearFields() {
  const drawn = new WeakSet<FormControl>()
  let places = atOnce
  const near = shallowReactive(new WeakSet<FormControl>())

  const texts = new WeakMap<Element, FormControl>()
  const observer = new IntersectionObserver(entries => {
    for (const { isIntersecting, target } of entries) {
      if (!isIntersecting) continue
      observer.unobserve(target)
      near.add(texts.get(target)!)
    }
  }, { rootMargin: reach, scrollMargin: reach })
  onBeforeUnmount(() => observer.disconnect())

  provide(nearKey, {
    has(control) {
      // What is drawn stays drawn: somebody may be typing in it.
      if (!drawn.has(control) && (places > 0 || near.has(control) || control.mistake)) {
        drawn.add(control)
        places--
      }
      return drawn.has(control)
    },
    follow({ el }, control) {
      texts.set(el as Element, control)
      observer.observe(el as Element)
    },
    async enter({ currentTarget }, control) {
      const { parentElement } = currentTarget as HTMLElement
      const place = [...parentElement!.children].indexOf(currentTarget as HTMLElement)
      near.add(control)
      await nextTick()
      parentElement!.children[place]?.querySelector<HTMLElement>('input, textarea, button')?.focus()
    },
  })
}

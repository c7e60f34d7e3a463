import { inject, type InjectionKey, nextTick, provide, shallowReactive, type VNode } from 'vue'
import type { FormControl } from '@/fields/control.ts'
import { followNear } from '@/utils/nearScreen.ts'

/** More fields than two screens have room for. */
const atOnce = 40

/**
 * Drawing a whole long form takes too long. These fields can be typed in: the first ones, those that come near the screen, and
 * those with a mistake. All others stand there as texts.
 */
export interface NearFields {
  has: (control: FormControl) => boolean
  /** Watches the text of a field, which becomes a field near the screen. */
  follow: (text: VNode, control: FormControl) => void
}

const nearKey: InjectionKey<NearFields> = Symbol('near')
export const useNearFields = () => inject(nearKey, null)

export function provideNearFields() {
  const drawn = new WeakSet<FormControl>()
  let places = atOnce
  const near = shallowReactive(new WeakSet<FormControl>())

  const texts = new WeakMap<Element, FormControl>()
  const observer = followNear(text => near.add(texts.get(text)!))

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
  })

  return {
    /** The keyboard or a screen reader has reached something: a text becomes a field at once. */
    async enter({ target }: Event) {
      const text = target as HTMLElement
      const control = texts.get(text)
      if (!control) return
      const { parentElement } = text
      const place = [...parentElement!.children].indexOf(text)
      near.add(control)
      await nextTick()
      parentElement!.children[place]?.querySelector<HTMLElement>('input, textarea, button')?.focus()
    },
  }
}

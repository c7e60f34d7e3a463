import { computed, ref, type Ref } from 'vue'

/** All floating buttons rest on the side where the last one was dropped. */
export const restingSide = ref<'left' | 'right'>('right')

/** A finger that rests is never quite still. */
const slack = 6

/** Nobody could hold a button again that lies under the page's title bar. */
const highest = '100% - 2 * var(--row) - env(safe-area-inset-top)'

/** Lets a button that floats over the page be dragged; dropped, it springs back to an edge. */
export function useFloatingButton(button: Readonly<Ref<HTMLElement | null>>, bottom: () => number) {
  /** Where the finger holds the button, relative to its place of rest. */
  const drag = ref<{ x: number; y: number } | null>(null)
  const moved = ref<number | null>(null)
  let start: { x: number; y: number } | null = null
  /** The click that ends a drag is none. */
  let wasDragged = false

  function onPointerdown({ clientX, clientY, pointerId, currentTarget }: PointerEvent) {
    start = { x: clientX, y: clientY }
    wasDragged = false;
    (currentTarget as HTMLElement).setPointerCapture(pointerId)
  }

  function onPointermove({ clientX, clientY }: PointerEvent) {
    if (!start) return
    const next = { x: clientX - start.x, y: clientY - start.y }
    if (!drag.value && Math.hypot(next.x, next.y) < slack) return
    wasDragged = true
    drag.value = next
  }

  function drop() {
    if (drag.value) {
      const frame = button.value!.offsetParent!.getBoundingClientRect()
      const place = button.value!.getBoundingClientRect()
      // Only a drop into the left third of the screen goes to the left.
      restingSide.value = place.left + place.width / 2 - frame.left < frame.width / 3 ? 'left' : 'right'
      moved.value = Math.max(frame.bottom - place.bottom, 0)
    }
    start = drag.value = null
  }

  return {
    isHeld: computed(() => !!drag.value),
    place: computed(() => ({
      bottom: `min(${moved.value ?? bottom()}px, ${highest})`,
      [restingSide.value]: '12px',
      transform: drag.value ? `translate(${drag.value.x}px, ${drag.value.y}px)` : undefined,
      transition: drag.value ? 'none' : 'transform 0.3s, left 0.3s, right 0.3s',
    })),
    /** For the element that the finger holds. */
    handlers: { pointerdown: onPointerdown, pointermove: onPointermove, pointerup: drop, pointercancel: drop },
    wasDragged: () => wasDragged,
  }
}

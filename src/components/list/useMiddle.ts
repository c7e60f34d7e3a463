import { type Ref, watch } from 'vue'

/** Keeps the chosen one of a strip's children in its middle, as far as the strip can be scrolled. */
export function useMiddle(strip: Readonly<Ref<HTMLElement | null>>, count: () => number, chosen: () => number) {
  function move() {
    const item = strip.value?.children[chosen()] as HTMLElement | undefined
    if (!strip.value || !item) return
    strip.value.scrollTo({ left: item.offsetLeft - (strip.value.clientWidth - item.offsetWidth) / 2, behavior: 'smooth' })
  }

  // Measured with the next frame, when the strip is laid out anyway.
  watch([count, chosen], () => requestAnimationFrame(move), { immediate: true })
}

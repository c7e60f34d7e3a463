import { ref } from 'vue'

/** The phone's keyboard is open: bars at the bottom step aside for it. */
export const isTyping = ref(false)

/** How many pixels at the bottom of the page lie under the keyboard. Most browsers make the page smaller instead. */
export const coveredHeight = ref(0)

/** Somebody is at a text field, whatever keyboard they have. */
export const isAtText = () => !!document.activeElement?.matches('input, textarea')

/** No keyboard is lower; the browser's own bars are. */
const lowest = 140
/** The screen without a keyboard, upright and turned. */
const heights = new Map<number, number>()

/** No browser tells of its keyboard, but every one leaves less room to the page. */
export function watchKeyboard() {
  const screen = visualViewport!
  const measure = () => {
    const full = Math.max(screen.height, heights.get(screen.width) ?? 0)
    heights.set(screen.width, full)
    isTyping.value = full - screen.height > lowest && isAtText()
    coveredHeight.value = isTyping.value ? Math.max(0, innerHeight - screen.offsetTop - screen.height) : 0
  }
  measure()
  for (const event of ['resize', 'scroll']) screen.addEventListener(event, measure)
}

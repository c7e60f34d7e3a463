import { ref } from 'vue'
import { systemName } from '../system.ts'

/** Bars at the bottom step aside for the phone's keyboard. */
export const isTyping = ref(false)

/** How many pixels of the page lie under the keyboard. Most browsers make the page smaller instead. */
export const coveredHeight = ref(0)

export const isAtText = () => !!document.activeElement?.matches('input, textarea')

/** Every keyboard is higher; the browser's own bars, which also come and go, are lower. */
const lowest = 140
/** The page's height without a keyboard, by its width: phones can be turned. */
const heights = new Map<number, number>()

/** Browsers do not tell of the keyboard, but it leaves less room to the page. */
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

/** Fields do not tell what somebody composes before the word is chosen. */
let composed: EventTarget | null = null

export function startWord(event: CompositionEvent) {
  composed = event.target
  // On Android, Latin words and numbers are composed, too, until one leaves the field; Chinese ones come when they are chosen.
  if (systemName() === 'android') event.stopPropagation()
}

/** Buttons that save leave the focus in the field, and the word open: it counts as it stands there. */
export function endWord({ target }: Event) {
  if (composed !== target) composed?.dispatchEvent(new CompositionEvent('compositionend'))
  composed = null
}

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
  addEventListener('compositionstart', startWord, true)
}

/** Keyboards of Android compose Latin words and numbers, too, until one leaves the field; Chinese ones come when they are chosen. */
export const wordsCountAtOnce = () => systemName() === 'android'

/** Whether a key belongs to the word that is being composed. In Safari, the one that ends a word comes after it, with this code. */
export const isForWord = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === 229

/** The last field in which somebody composed a word. Fields keep that to themselves until it is chosen. */
let composed: EventTarget | null = null

function startWord(event: CompositionEvent) {
  composed = event.target
  if (wordsCountAtOnce()) event.stopPropagation()
}

/** Buttons that save leave the focus in the field, and its word open: that counts as it stands there. */
export function endWord({ target }: Event) {
  if (composed === document.activeElement && composed !== target) composed?.dispatchEvent(new CompositionEvent('compositionend'))
}

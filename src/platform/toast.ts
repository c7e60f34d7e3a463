import { closeToast, showToast } from 'vant'
import { inject, watch } from 'vue'
import { pageKey } from './pages/page.ts'
import { currentPage } from './pages/stack.ts'
import { notices, questions, questionThatSays } from './questions/questions.ts'

// Everything opens inside the phone's frame, also where the browser window is wider.
const teleport = '#phone'

/** The control library takes all that pops up for a dialog. */
const spoken = { role: 'status', tabindex: -1 }

/** Where a toast stands at the bottom, in parts of the phone's height; two lines of text are that high. */
const place = { top: 0.68, bottom: 0.76 }

/** The user stands where a toast would: most likely, that is what it speaks of. */
function wouldCoverUser(): boolean {
  const control = document.activeElement
  if (!control?.matches('button, input, textarea')) return false
  const phone = document.querySelector(teleport)!.getBoundingClientRect()
  const { top, bottom } = control.getBoundingClientRect()
  return top < phone.top + place.bottom * phone.height && bottom > phone.top + place.top * phone.height
}

/** A toast and the loading indicator share one place: showing one ends the other. */
let shown: { type: 'toast' | 'loading'; message: string } | null = null

export function muteNotices(mute: boolean) {
  if (mute) hideLoading()
  notices.muted = mute
}

/**
 * One failure reaches several at once: who asked, the page around, the road to the server. Milliseconds in which what
 * they have to say counts as the same.
 */
const moment = 600
let lastTold = -Infinity
/** What notices on the page have just said. */
const noticed = new Set<string>()

/** A notice that stands on the page takes the place of toasts with its words. */
export function useNoticed(words: () => (string | undefined)[]) {
  const page = inject(pageKey, null)
  watch(words, said => {
    if (!said.length || page?.visible === false) return
    lastTold = performance.now()
    if (said.includes(shown?.message)) close()
    for (const text of said) if (text) noticed.add(text)
    setTimeout(() => noticed.clear(), moment)
  }, { immediate: true })
}

/** For whoever does not know whether others tell what went wrong: says it if nobody else does. */
export const toastUnlessTold = (message: string) => void setTimeout(() => {
  if (performance.now() - lastTold > moment) toast(message)
}, moment / 2)

/** Says something in passing. Nothing shows for an empty text, nor for what a dialog or a new notice says already. */
export function toast(message: string, duration = 2000, type: 'text' | 'success' = 'text') {
  if (!message || notices.muted || questionThatSays(message) || noticed.has(message)) return
  lastTold = performance.now()
  const said = shown = { type: 'toast', message }
  const onClose = () => shown === said && (shown = null)
  // What a dialog asks for stays in sight, and so does the button that tries again.
  const position = questions.some(({ open }) => open) || wouldCoverUser() ? 'top' : 'bottom'
  showToast({ ...spoken, type, message, duration, position, teleport, wordBreak: 'break-word', onClose })
}

export function showLoading(message = '加载中') {
  if (notices.muted) return
  shown = { type: 'loading', message }
  showToast({ ...spoken, type: 'loading', message, duration: 0, forbidClick: true, teleport })
}

/** Never hides a toast. */
export function hideLoading() {
  if (shown?.type === 'loading') close()
}

function close() {
  shown = null
  closeToast()
}

/** Shows the loading indicator for as long as the work takes, however that ends; `progress` changes its words. */
export async function whileLoading<Result>(
  message: string, work: (progress: (message: string) => void) => Promise<Result>,
): Promise<Result> {
  const around = shown?.type === 'loading' ? shown.message : undefined
  showLoading(message)
  try {
    return await work(text => shown?.type === 'loading' && showLoading(text))
  } finally {
    // A part of a longer work ends: that goes on.
    if (around !== undefined && shown?.type === 'loading') showLoading(around)
    else hideLoading()
  }
}

// Whoever leaves a page does not wait for it any more.
watch(currentPage, hideLoading, { flush: 'sync' })

// A dialog takes the place of a toast with the same words, and of the loading indicator, below which nobody could answer.
watch(questions, () => {
  if (questions.some(({ open }) => open)) lastTold = performance.now()
  const isReplaced = shown?.type === 'loading' ? questions.some(({ open }) => open) : shown && questionThatSays(shown.message)
  if (isReplaced) close()
}, { flush: 'sync' })

import { closeToast, showToast } from 'vant'
import { inject, watch } from 'vue'
import { onEvent } from './events.ts'
import { pageKey } from './pages/page.ts'
import { currentPage } from './pages/stack.ts'
import { isAnswering, notices, questions, questionThatSays } from './questions/questions.ts'

// Inside the phone's frame, also where the browser window is wider.
const teleport = '#phone'

/**
 * The library would announce a toast as a dialog. Browsers that translate a text put one of their own in its place, and that would
 * stay for all that is said later.
 */
const spoken = { role: 'status', tabindex: -1, translate: 'no' }

/** Where a toast of two lines begins and ends at the bottom, in parts of the phone's height. */
const place = { top: 0.68, bottom: 0.76 }

/** Most likely, a toast speaks of the field that the user is at: it must not cover that. */
function wouldCoverUser(): boolean {
  const control = document.activeElement
  if (!control?.matches('button, input, textarea')) return false
  const phone = document.querySelector(teleport)!.getBoundingClientRect()
  const { top, bottom } = control.getBoundingClientRect()
  return top < phone.top + place.bottom * phone.height && bottom > phone.top + place.top * phone.height
}

let shown: { type: 'toast' | 'loading'; message: string } | null = null

export const networkText = '网络连接失败, 请检查网络状况'
export const timeoutText = '请求超时, 请检查网络状况'
/** All other words say more. */
const isBare = (message: string) => message === networkText || message === timeoutText

/** What was said last while nobody could see it. */
let unseen: Parameters<typeof toast> | undefined

export function muteNotices(mute: boolean) {
  if (mute) hideLoading()
  unseen = undefined
  notices.muted = mute
}

/**
 * In milliseconds. A failure often reaches several parts at once: who asked, the page around it, the road to the server. What
 * they say within this time is said once.
 */
const moment = 600
let lastLost = -Infinity
let lastTold = -Infinity
/** What is said before a call gets lost does not tell of that. A success after it may: that can be the same call, found again. */
export function countAsTold() {
  if (performance.now() - lastLost < moment) lastTold = performance.now()
}

/** The texts of notices that have just appeared on the page. */
const noticed = new Set<string>()

/** Toasts with the words of a notice on the page are left out. */
export function useNoticed(words: () => (string | undefined)[]) {
  const page = inject(pageKey, null)
  watch(words, said => {
    if (!said.length || page?.visible === false) return
    countAsTold()
    if (said.includes(shown?.message)) close()
    for (const text of said) if (text) noticed.add(text)
    setTimeout(() => noticed.clear(), moment)
  }, { immediate: true })
}

/** For the road to the server, which does not know whether those who asked tell the user that no answer came. */
export function toastUnlessTold(message: string) {
  const lostAt = lastLost = performance.now()
  // In a pocket, timers are late.
  setTimeout(() => { if (lastTold < lostAt - moment / 2) toast(message) }, moment / 2)
}

/** Shows nothing for an empty text, nor for what a dialog or a new notice says already. */
export function toast(message: string, duration = 2000, type: 'text' | 'success' = 'text') {
  if (!message || notices.muted || questionThatSays(message) || noticed.has(message)) return
  countAsTold()
  if (document.hidden && unseen && isBare(message)) return
  // Of another length, it stands there anew: the same one would go when its time in the pocket is over.
  if (document.hidden) unseen = [message, duration + 1, type]
  const said = shown = { type: 'toast', message }
  const onClose = () => shown === said && (shown = null)
  // At the bottom, it would cover the question that is open, or the button that tries again.
  const position = isAnswering() || wouldCoverUser() ? 'top' : 'bottom'
  showToast({ ...spoken, type, message, duration, position, teleport, wordBreak: 'break-word', onClose })
}

export function showLoading(message = '加载中') {
  if (notices.muted) return
  shown = { type: 'loading', message }
  showToast({ ...spoken, type: 'loading', message, duration: 0, forbidClick: true, teleport })
}

/** Leaves a toast as it is. */
export function hideLoading() {
  if (shown?.type === 'loading') close()
}

function close() {
  shown = null
  closeToast()
}

/** `progress` changes the text of the indicator. */
export async function whileLoading<Result>(
  message: string, work: (progress: (message: string) => void) => Promise<Result>,
): Promise<Result> {
  const around = shown?.type === 'loading' ? shown.message : undefined
  showLoading(message)
  try {
    return await work(text => shown?.type === 'loading' && showLoading(text))
  } finally {
    // This was a part of a longer work, which goes on.
    if (around !== undefined && shown?.type === 'loading') showLoading(around)
    else hideLoading()
  }
}

onEvent('appShow', () => {
  const said = unseen
  unseen = undefined
  // What is still at work has the last word.
  if (!said || shown?.type === 'loading') return
  toast(...said)
  // What the page has to say as it reads anew, or what has just been done, takes the place of this: both count.
  setTimeout(() => {
    const [message] = said
    if (shown?.type === 'toast' && shown.message !== message) toast(`${message}\n${shown.message}`)
  }, moment)
})

// What a page was loading does not hold up the next one, where nobody can read any more what it said.
watch(currentPage, () => {
  hideLoading()
  noticed.clear()
}, { flush: 'sync' })

// A dialog takes the place of a toast with the same words. The loading indicator would keep the user from answering.
watch(questions, () => {
  if (isAnswering()) countAsTold()
  const isReplaced = shown?.type === 'loading' ? isAnswering() : shown && questionThatSays(shown.message)
  if (isReplaced) close()
}, { flush: 'sync' })

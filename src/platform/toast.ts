import { closeToast, showToast } from 'vant'
import { watch } from 'vue'
import { currentPage } from './pages/stack.ts'
import { notices, questions } from './questions/questions.ts'

// Everything opens inside the phone's frame, also where the browser window is wider.
const teleport = '#phone'

/** A toast and the loading indicator share one place: showing one ends the other. */
let shown: 'toast' | 'loading' | null = null

export function muteNotices(mute: boolean) {
  if (mute) hideLoading()
  notices.muted = mute
}

/** A dialog on the screen says it already, for example that there is no network. */
const isSaid = (message: string) =>
  questions.some(({ open, props }) => open && 'content' in props && props.content === message)

export function toast(message: string, duration = 2000, type: 'text' | 'success' = 'text') {
  if (notices.muted || isSaid(message)) return
  shown = 'toast'
  // Above a dialog, what it asks for stays in sight.
  const position = questions.some(({ open }) => open) ? 'top' : 'middle'
  showToast({ type, message, duration, position, teleport, wordBreak: 'break-word', onClose: () => shown === 'toast' && (shown = null) })
}

export function showLoading(message = '加载中') {
  if (notices.muted) return
  shown = 'loading'
  showToast({ type: 'loading', message, duration: 0, forbidClick: true, teleport })
}

/** Never hides a toast. */
export function hideLoading() {
  if (shown !== 'loading') return
  shown = null
  closeToast()
}

// Whoever leaves a page does not wait for it any more.
watch(currentPage, hideLoading, { flush: 'sync' })

import { closeToast, showDialog, showToast } from 'vant'

// Everything opens inside the phone's frame, also where the browser window is wider.
const teleport = '#phone'

/** A toast and the loading indicator share one place: showing one ends the other. */
let shown: 'toast' | 'loading' | null = null

/** While the client leaves for the sign-in page, pages have nothing to say any more. */
let muted = false

export function muteNotices(mute: boolean) {
  if (mute) hideLoading()
  muted = mute
}

export function toast(message: string, duration = 2000) {
  if (muted) return
  shown = 'toast'
  showToast({ message, duration, teleport, wordBreak: 'break-word', onClose: () => shown === 'toast' && (shown = null) })
}

export function showLoading(message = '加载中') {
  if (muted) return
  shown = 'loading'
  showToast({ type: 'loading', message, duration: 0, forbidClick: true, teleport })
}

/** Never hides a toast. */
export function hideLoading() {
  if (shown !== 'loading') return
  shown = null
  closeToast()
}

export interface ModalOptions {
  title?: string
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  confirmColor?: string
}

/** True when the user confirmed. */
export async function modal(options: ModalOptions): Promise<boolean> {
  if (muted) return false
  try {
    await showDialog({
      teleport,
      title: options.title,
      message: options.content ?? '',
      showCancelButton: options.showCancel ?? true,
      confirmButtonText: options.confirmText ?? '确定',
      cancelButtonText: options.cancelText ?? '取消',
      confirmButtonColor: options.confirmColor,
      closeOnPopstate: false,
    })
    return true
  } catch {
    return false
  }
}

/** Something that the user has to have read. */
export const notice = (content: string) => modal({ title: '提醒', content, showCancel: false, confirmText: '确认' })

import { isDialling } from './phone.ts'
import { modal } from './questions/dialogs.ts'
import { keepInTab, storageSettled } from './storage.ts'

/** In milliseconds. Browsers can open a closed tab again, for whoever holds the phone by then. */
const longestRestart = 60_000

/** The client has just loaded itself anew: whoever used it has not left. */
export const isRestart = Date.now() - Number(keepInTab('restart', '')) < longestRestart

let isAgreed = false
// Heard first, as it was here first.
addEventListener('beforeunload', event => { if (isAgreed || isDialling()) event.stopImmediatePropagation() })

/** Forms know by themselves what would be lost with them. Comments and messages are no more than their text fields. */
const typed = new WeakSet<EventTarget>()
addEventListener('input', ({ target }) => void typed.add(target!))
addEventListener('beforeunload', event => {
  const isLost = (field: HTMLTextAreaElement) => typed.has(field) && !!field.value.trim() && !!field.getClientRects().length
  if (Array.from(document.querySelectorAll('textarea')).some(isLost)) event.preventDefault()
})

/**
 * Loads the client anew, once everything that was stored is on the phone. Whoever would hold that back is heard beforehand:
 * iPhones ask nobody, and elsewhere the user would be asked in the browser's words.
 */
export async function restart() {
  const isHeld = !dispatchEvent(new Event('beforeunload', { cancelable: true }))
  if (isHeld && !await modal({ title: '温馨提示', content: '重新加载后信息不保存', confirmText: '确认' })) return
  await storageSettled()
  isAgreed = true
  keepInTab('restart', String(Date.now()))
  location.reload()
}

/** Whether the server answers. A Wi-Fi that wants a sign-in answers everything, but not with the client's own page. */
export const isServed = () =>
  fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(10_000) })
    .then(reply => reply.text())
    .then(page => page.includes('id="splash"'), () => false)

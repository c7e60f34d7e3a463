import { nextTick, onScopeDispose, watch } from 'vue'
import { holdTaps, isTapped, pressed } from './taps.ts'

/** Open dialogs and sheets, those that opened last at the end. */
let dialogs: readonly HTMLElement[] = []
let covered: readonly Element[] = []

/** The one that the user is at. */
export const openDialog = () => dialogs.findLast(dialog => !dialog.closest('[aria-hidden]'))

/** Of pages, the parts are hidden: a hidden page is one that lies under another. Toasts are read out above all. */
const besides = (dialog: HTMLElement) => [...dialog.parentElement!.children]
  .flatMap(each => each.matches('.page') ? [...each.children] : each)
  .filter(each => each !== dialog && !each.matches('.van-toast, [aria-hidden]'))

/** What dialogs cover is out of reach. `inert` would do more for it, but has the browser work out the styles of all that is covered. */
function change(open: readonly HTMLElement[]) {
  for (const each of covered) each.ariaHidden = null
  dialogs = open
  const uppermost = new Map(open.map(dialog => [dialog.parentElement, dialog]))
  covered = [...uppermost.values()].flatMap(besides)
  for (const each of covered) each.ariaHidden = 'true'
}

const controls = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]'

/** From the last control of a dialog, the Tab key leads to its first. */
function goRound(event: KeyboardEvent) {
  if (event.code !== 'Tab') return
  const dialog = event.currentTarget as HTMLElement
  const all = [...dialog.querySelectorAll<HTMLElement>(controls)].filter(control => control.getClientRects().length)
  const ends = event.shiftKey ? [dialog, all[0]] : [all.at(-1) ?? dialog]
  if (!ends.includes(document.activeElement as HTMLElement)) return
  event.preventDefault()
  all.at(event.shiftKey ? -1 : 0)?.focus()
}

/** Whoever taps sees no ring around what has the focus, even if they have just typed. */
export function focusOn(control?: HTMLElement | null) {
  control?.focus({ preventScroll: true })
  if (!control || !isTapped || control !== document.activeElement) return
  control.style.outline = '0'
  control.addEventListener('blur', () => { control.style.outline = '' }, { once: true })
}

/** The control that the user is at. */
export function presentControl(): HTMLElement {
  const active = document.activeElement ?? document.body
  return (active.contains(pressed) ? pressed : active) as HTMLElement
}

/** For those who tap, no text field has the focus again: the phone's keyboard would come up. */
export function focusAgain(control: HTMLElement | null, around?: HTMLElement | null) {
  if (!isTapped || !control?.matches('input, textarea, select')) focusOn(control)
  if (!control || document.activeElement !== control) focusOn(around)
}

/** A dialog has the focus while it is shown, and gives it back. Beside one that stands `aside`, the page stays in reach. */
export function holdFocus(shown: () => boolean, panel: () => HTMLElement | null | undefined, aside = () => false) {
  let opener: HTMLElement
  let dialog: HTMLElement | null | undefined

  async function open() {
    // It takes longer to come than a page.
    holdTaps(500)
    opener = presentControl()
    await nextTick()
    if (dialog || !shown()) return
    dialog = panel()
    if (!dialog) return
    if (!aside()) {
      dialog.addEventListener('keydown', goRound)
      change([...dialogs, dialog])
    }
    if (!dialog.contains(document.activeElement)) focusOn(dialog)
  }

  function close() {
    if (!dialog) return
    dialog.removeEventListener('keydown', goRound)
    change(dialogs.filter(each => each !== dialog))
    const isLeft = document.activeElement !== document.body && !dialog.contains(document.activeElement)
    dialog = null
    if (!isLeft) focusAgain(opener, openDialog() ?? document.querySelector<HTMLElement>('.page:not([aria-hidden])'))
  }

  watch(shown, isShown => void (isShown ? open() : close()), { immediate: true, flush: 'sync' })
  onScopeDispose(close)
}

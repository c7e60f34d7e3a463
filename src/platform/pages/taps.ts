import { endWord } from './keyboard.ts'

/** iPhones do not give the focus to what is tapped. */
export let pressed: Element | null = null
/** Keys and screen readers press, too, but at no place. */
export let isTapped = false

/** In pixels. Two taps of a thumb at the same place lie no further apart, two rows do. */
const thumb = 40
/** In milliseconds. Nobody sees sooner what has come under their finger. */
export const glance = 400
/** In milliseconds. The second tap of a double tap comes sooner; whoever means the next one taps later. */
export const doubleTap = 300

const control = 'a, button, [tabindex="0"]'
const lyingAt = ({ clientX, clientY }: MouseEvent) => document.elementFromPoint(clientX, clientY)

/** The last tap, and what lay there. */
let last: MouseEvent | undefined
let hit: Element
let wasOpen: string | null
/** Until then, whoever taps there again means what lay there before. */
let until = 0

/** For what has just come: it takes no second tap. */
export function holdTaps(time: number) {
  until = performance.now() + time
}

/**
 * Many people tap everything twice. Where the first tap has opened, closed or moved something, the second one would hit what lies
 * there by now, or close again what it has opened. The arrow leads as far back as it is tapped.
 */
function isSecond(tap: MouseEvent) {
  if (!last) return false
  const distance = Math.hypot(tap.clientX - last.clientX, tap.clientY - last.clientY)
  // What has moved only a little brings its neighbour to the edge of the finger.
  const lying = lyingAt(distance < 20 ? tap : last)
  // A tap on a label goes on to its field within the same moment.
  return tap.detail && tap.timeStamp < until && tap.timeStamp !== last.timeStamp
    && distance < thumb && !(hit.contains(lying) && hit.ariaExpanded === wasOpen)
    && ![pressed, tap.target as Element].every(each => each?.matches('.title-bar__back'))
}

function hear(tap: MouseEvent) {
  const target = tap.target as Element
  // Nor does anybody choose in a panel that leaves, or that came before they could see it.
  if (isSecond(tap) || target.closest('.van-overlay.van-fade-enter-active, [class*=leave-active]')) {
    until = tap.timeStamp + glance
    // Fields that take the focus, boxes to tick and buttons that send a form need no listener.
    tap.preventDefault()
    tap.stopPropagation()
  } else if (tap.type === 'click') {
    pressed = target.closest(control)
    isTapped = tap.detail > 0
    if (isTapped) {
      last = tap
      hit = lyingAt(tap) ?? target
      hit = hit.closest(control) ?? hit
      wasOpen = hit.ariaExpanded
      until = tap.timeStamp + glance
    }
    endWord(tap)
  }
}

// Vue drops a tap that is older than the button's own listener, by the time at which it first heard of it. Around all buttons,
// that would leave the client dead once the phone's clock is set back.
export function watchTaps() {
  for (const event of ['mousedown', 'click'] as const) addEventListener(event, hear, true)
}

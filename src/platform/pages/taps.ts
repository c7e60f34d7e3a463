/** In pixels. No finger hits the same place twice more exactly. */
const fingertip = 20

/** Keys and screen readers tap at no place. */
export const isAtSamePlace = (tap: MouseEvent, last: MouseEvent) =>
  tap.detail > 0 && Math.hypot(tap.clientX - last.clientX, tap.clientY - last.clientY) < fingertip

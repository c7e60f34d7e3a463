const edge = 70
const speed = 9

let frame = 0

/** Scrolls the page on while a finger with a lifted tile rests near its upper or lower edge, as far as the grid reaches. */
export const edgeScroll = {
  follow(grid: Element, clientY: number, scrolled: () => void) {
    cancelAnimationFrame(frame)
    const scroller = scrollerOf(grid)
    if (!scroller) return
    const { top, bottom } = scroller.getBoundingClientRect()
    const direction = clientY < top + edge ? -1 : clientY > bottom - edge ? 1 : 0
    if (!direction) return
    const step = () => {
      const reach = grid.getBoundingClientRect()
      const hidden = direction < 0 ? top - reach.top : reach.bottom - bottom
      if (hidden < 1) return
      scroller.scrollTop += direction * Math.min(speed, hidden)
      scrolled()
      frame = requestAnimationFrame(step)
    }
    frame = requestAnimationFrame(step)
  },
  stop: () => cancelAnimationFrame(frame),
}

function scrollerOf(element: Element | null): Element | null {
  while (element && !/auto|scroll/.test(getComputedStyle(element).overflowY)) element = element.parentElement
  return element
}

import type { ObjectDirective } from 'vue'

/** The fields that this file makes grow, and how wide they were when they got their heights. */
const widths = new WeakMap<HTMLElement, number>()

/** Fields whose text has changed. All of a page get their heights at once, just before they are drawn. */
const changed = new Set<HTMLElement>()

/** Somebody has just typed here. */
let typedIn: HTMLTextAreaElement | null = null

function fitAll() {
  const fields = Array.from(changed, field =>
    ({ field, room: field.offsetHeight, padding: Number.parseFloat(getComputedStyle(field).paddingBottom) }))
  changed.clear()
  for (const { field, room } of fields) {
    // The page keeps its length meanwhile: a shorter one would scroll. Browsers count no padding below a placeholder.
    Object.assign(field.style, { height: '0', minHeight: '0', paddingBottom: '0', marginBottom: `${room}px` })
  }
  const sizes = fields.map(({ field, padding }) => ({ field, width: field.clientWidth, height: field.scrollHeight + padding }))
  for (const { field, width, height } of sizes) {
    Object.assign(field.style, { height: `${height}px`, minHeight: '', paddingBottom: '', marginBottom: '' })
    widths.set(field, width)
  }
  // The browser has shown the end of the text where it was before.
  if (typedIn?.selectionEnd === typedIn?.textLength) typedIn?.scrollIntoView({ block: 'nearest' })
  typedIn = null
}

/** For texts that change without their template. */
export function fitHeight(field: HTMLElement) {
  if (!widths.has(field)) return
  if (!changed.size) requestAnimationFrame(fitAll)
  changed.add(field)
}

/** Phones are turned, and hidden fields appear. Those that disappear keep their heights: their sheet may open again. */
const resizing = new ResizeObserver(entries => {
  for (const { target } of entries) {
    const field = target as HTMLElement
    if (field.clientWidth && field.clientWidth !== widths.get(field)) fitHeight(field)
  }
})

/** Makes a text field as high as its text. */
export const vGrows: ObjectDirective<HTMLElement> = CSS.supports('field-sizing', 'content')
  ? { created: ({ style }) => style.setProperty('field-sizing', 'content') }
  : {
    mounted(field) {
      if (!(field instanceof HTMLTextAreaElement)) return
      field.addEventListener('input', () => {
        typedIn = field
        fitHeight(field)
      })
      widths.set(field, 0)
      fitHeight(field)
      resizing.observe(field)
    },
    updated: fitHeight,
    beforeUnmount: field => resizing.unobserve(field),
  }

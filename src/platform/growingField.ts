import type { ObjectDirective } from 'vue'

const isKnown = CSS.supports('field-sizing', 'content')

/** Fields whose text has changed. All of a page get their heights at once, just before they are drawn. */
const changed = new Set<HTMLTextAreaElement>()

/** How wide fields were when they got their heights. */
const widths = new WeakMap<Element, number>()

/** The field in which somebody has just typed. */
let typedIn: HTMLElement | null = null

function fitAll() {
  const fields = Array.from(changed, field =>
    ({ field, height: field.offsetHeight, padding: Number.parseFloat(getComputedStyle(field).paddingBottom) }))
  changed.clear()
  for (const { field, height } of fields) {
    // The page keeps its length meanwhile: a shorter one would scroll. Browsers count no padding below a placeholder.
    Object.assign(field.style, { height: '0', minHeight: '0', paddingBottom: '0', marginBottom: `${height}px` })
  }
  const heights = fields.map(({ field, padding }) => field.scrollHeight + padding)
  for (const { field } of fields) widths.set(field, field.clientWidth)
  for (const [index, { field }] of fields.entries()) {
    Object.assign(field.style, { height: `${heights[index]}px`, minHeight: '', paddingBottom: '', marginBottom: '' })
  }
  // The browser has shown the end of the text where it was before.
  for (const { field } of fields) {
    if (field === typedIn && field.selectionEnd === field.textLength) field.scrollIntoView({ block: 'nearest' })
  }
  typedIn = null
}

/** For texts that change without their template. */
export function fitHeight(field: HTMLElement) {
  if (isKnown || !(field instanceof HTMLTextAreaElement)) return
  if (!changed.size) requestAnimationFrame(fitAll)
  changed.add(field)
}

/** Phones are turned, and hidden fields appear. */
const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) if (widths.get(target) !== target.clientWidth) fitHeight(target as HTMLElement)
})

/** Makes a text field as high as its text. */
export const vGrows: ObjectDirective<HTMLElement> = isKnown
  ? { created: ({ style }) => style.setProperty('field-sizing', 'content') }
  : {
    mounted(field) {
      field.addEventListener('input', () => {
        typedIn = field
        fitHeight(field)
      })
      fitHeight(field)
      sizes.observe(field)
    },
    updated: fitHeight,
    beforeUnmount: field => sizes.unobserve(field),
  }

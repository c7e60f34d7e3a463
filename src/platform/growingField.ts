import type { ObjectDirective } from 'vue'

const isKnown = CSS.supports('field-sizing', 'content')

/** How wide fields were when they got their height. */
const widths = new WeakMap<Element, number>()

/** Tells of all fields of a page at once, before they are drawn, and of hidden ones when they appear. */
const sizes = new ResizeObserver(entries => {
  const fields = entries.filter(({ target, contentRect }) => widths.get(target) !== contentRect.width)
    .map(({ target, contentRect, borderBoxSize: [box] }) =>
      ({ field: target as HTMLElement, width: contentRect.width, height: box!.blockSize, edges: box!.blockSize - contentRect.height }))
  // The page keeps its length meanwhile: a shorter one would scroll. Browsers count no padding below a placeholder.
  for (const { field, height } of fields) {
    Object.assign(field.style, { height: '0', minHeight: '0', paddingBlock: '0', marginBottom: `${height}px` })
  }
  const heights = fields.map(({ field, edges }) => field.scrollHeight + edges)
  for (const [index, { field, width }] of fields.entries()) {
    Object.assign(field.style, { height: `${heights[index]}px`, minHeight: '', paddingBlock: '', marginBottom: '' })
    widths.set(field, width)
  }
})

/** For texts that change without their template. */
export function fitHeight(field: HTMLElement) {
  if (isKnown || field.localName !== 'textarea') return
  widths.delete(field)
  sizes.unobserve(field)
  sizes.observe(field)
}

/** Makes a text field as high as its text. */
export const vGrows: ObjectDirective<HTMLElement> = isKnown
  ? { created: ({ style }) => style.setProperty('field-sizing', 'content') }
  : {
    mounted(field) {
      field.addEventListener('input', () => fitHeight(field))
      fitHeight(field)
    },
    updated: fitHeight,
    beforeUnmount: field => sizes.unobserve(field),
  }

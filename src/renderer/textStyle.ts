import type { CSSProperties } from 'vue'

/** How a designer wants a text to look. */
export interface TextLook {
  fontsize?: number | string
  fontcolor?: string
  fontweight?: string | number
  fontstyle?: string
  textdecoration?: string
  textalign?: string
  letterspacing?: number | string
}

/** Whether the browser counts with the parts of a colour as it should: since iOS 18 and Chromium 122, as it mixes their units. */
const countsColours = globalThis.CSS?.supports('color', 'rgb(10% 20 30)')

/** Colours were chosen on white paper: they become as light or dark as one can read on the card. */
const readable = (color: string) => countsColours
  ? `oklch(from ${color} clamp(var(--ink-darkest), l, var(--ink-lightest)) c h / max(alpha, var(--ink-thinnest)))`
  : `var(--ink-plain, ${color})`

/** What an element stands on. This was chosen on white paper, too: it tints the card, and text can be read on it by day and night. */
export function groundStyle({ bgcolor, bgurl, bgsize }: { bgcolor?: string; bgurl?: string; bgsize?: string }) {
  const style: CSSProperties = {}
  // White letters were meant for a dark ground.
  if (bgcolor || bgurl) Object.assign(style, { '--ink-lightest': 'var(--ink-lightest-tinted)', '--ink-plain': 'var(--text)' })
  if (bgcolor && countsColours) style.backgroundColor = `oklch(from ${bgcolor} calc(var(--paper) + var(--paper-shade) * min(1 - l, 0.04)) min(c, 0.06) h / alpha)`
  if (bgurl) style.backgroundImage = `linear-gradient(var(--veil) 0 0), url(${JSON.stringify(bgurl)})`
  if (bgsize) style.backgroundSize = bgsize
  return style
}

/**
 * What the designer left open stays as everywhere; new elements have a size that says nothing. The colour takes the place
 * of the theme's: what is empty, locked or wrong looks like it all the same.
 */
export function textStyle(look: TextLook = {}, usualSize = 14) {
  const style: CSSProperties = {}
  if (look.fontcolor) style['--text'] = style['--text-soft'] = readable(look.fontcolor)
  const size = parseFloat(String(look.fontsize))
  if (size > 0 && size !== usualSize) style.fontSize = `${size}px`
  if (look.fontweight) style.fontWeight = look.fontweight
  if (look.fontstyle) style.fontStyle = look.fontstyle
  if (look.textdecoration) style.textDecoration = look.textdecoration
  if (look.textalign) style.textAlign = look.textalign as 'left'
  const spacing = parseFloat(String(look.letterspacing))
  if (spacing > 0) style.letterSpacing = `${spacing}px`
  return style
}

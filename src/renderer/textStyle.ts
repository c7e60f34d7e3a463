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

const length = (size: number | string = '') => parseFloat(String(size)) > 0 ? `${parseFloat(String(size))}px` : undefined

/** Colours were chosen on white paper: they become as light or dark as one can read on the card. */
const readable = (color?: string) => color ? `oklch(from ${color} clamp(var(--ink-darkest), l, var(--ink-lightest)) c h / max(alpha, var(--ink-thinnest)))` : undefined

/**
 * What the designer left open stays as everywhere; new elements have a size that says nothing. The colour takes the place
 * of the theme's: what is empty, locked or wrong looks like it all the same.
 */
export function textStyle(look: TextLook = {}, usualSize = 14): CSSProperties {
  const color = readable(look.fontcolor)
  return {
    '--text': color,
    '--text-soft': color,
    'fontSize': parseFloat(String(look.fontsize)) === usualSize ? undefined : length(look.fontsize),
    'fontWeight': look.fontweight || undefined,
    'fontStyle': look.fontstyle || undefined,
    'textDecoration': look.textdecoration || undefined,
    'textAlign': look.textalign as 'left' || undefined,
    'letterSpacing': length(look.letterspacing),
  }
}

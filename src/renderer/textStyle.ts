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

/** Over a picture that has text on it. */
const veil = 'color-mix(in srgb, var(--surface) 85%, transparent)'

/** What an element stands on. This was chosen on white paper, too: it tints the card, and text can be read on it by day and night. */
export const groundStyle = ({ bgcolor, bgurl, bgsize }: { bgcolor?: string; bgurl?: string; bgsize?: string }): CSSProperties => ({
  // White letters were meant for a dark ground.
  '--ink-lightest': bgcolor || bgurl ? 'var(--ink-lightest-tinted)' : undefined,
  'backgroundColor': bgcolor ? `oklch(from ${bgcolor} calc(var(--paper) + var(--paper-shade) * min(1 - l, 0.04)) min(c, 0.06) h / alpha)` : undefined,
  'backgroundImage': bgurl ? `linear-gradient(${veil} 0 0), url(${JSON.stringify(bgurl)})` : undefined,
  'backgroundSize': bgsize || undefined,
})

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

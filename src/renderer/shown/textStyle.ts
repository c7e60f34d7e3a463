import type { StyleValue } from 'vue'
import type { MaterialOf } from '@/material/index.ts'

/** How a company wants a text to look; what it left open stays as everywhere. */
export const textStyle = ({ fontsize, fontcolor, fontweight, fontstyle, textdecoration, textalign, letterspacing }: MaterialOf<'ConfigText'>['css']): StyleValue => ({
  fontSize: fontsize! > 0 ? `${fontsize}px` : undefined,
  color: fontcolor || undefined,
  fontWeight: fontweight || undefined,
  fontStyle: fontstyle || undefined,
  textDecoration: textdecoration || undefined,
  textAlign: textalign as 'left' || undefined,
  letterSpacing: letterspacing! > 0 ? `${letterspacing}px` : undefined,
})

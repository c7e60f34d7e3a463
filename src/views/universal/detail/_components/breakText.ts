/** Breaks a text where it passes a width; what does not fit into three lines ends with "...". */
export function breakText(text: string, room: number, measure: (sign: string) => number): string[] {
  const lines = ['']
  let width = 0
  for (const sign of text) {
    width += measure(sign)
    if (width > room) {
      if (lines.length === 3) return [...lines.slice(0, 2), `${lines[2]!.slice(0, -3)}...`]
      lines.push('')
      width = 0
    }
    lines[lines.length - 1] += sign
  }
  return lines
}

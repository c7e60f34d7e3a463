interface Arrangement {
  /** No figure leads the others. */
  main_show?: boolean
  /** All stand two to a row. */
  inOrder?: boolean
}

const halves = (count: number) => Array<number>(count).fill(3)
const thirds = (count: number) => Array<number>(count).fill(2)

/** How many sixths of a row each figure of a card takes; who takes them all leads the others. */
export function tileWidths(count: number, { main_show, inOrder }: Arrangement): number[] {
  if (inOrder || count < 3) return halves(count)
  if (main_show) return count === 4 ? halves(4) : count === 5 ? [...halves(2), ...thirds(3)] : thirds(count)
  if (count === 4) return [6, ...thirds(3)]
  return [6, ...count === 6 ? [...halves(2), ...thirds(3)] : halves(count - 1)]
}

/** What a date is made of, from coarse to fine; a picker asks for the parts up to its precision. */
export const dateParts = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const

export type DatePrecision = typeof dateParts[number]

const separators = ['-', '-', ' ', ':', ':', '']
const lowest = [1900, 1, 1, 0, 0, 0]
export const highest = [2300, 12, 31, 23, 59, 59]

const digits = (value: number) => String(value).padStart(2, '0')

/** `2026-03-01 08:30` as its parts; `rest` gives those that the text leaves out. */
export function readParts(text: string, rest: readonly number[] = lowest): number[] {
  const given = text.match(/\d+/g) ?? []
  return rest.map((part, index) => Number(given[index] ?? part))
}

export function presentParts(): number[] {
  const now = new Date()
  return [now.getFullYear(), now.getMonth() + 1, now.getDate(), now.getHours(), now.getMinutes(), now.getSeconds()]
}

export const writeParts = (parts: readonly number[]) =>
  parts.map((part, index) => digits(part) + (index < parts.length - 1 ? separators[index] : '')).join('')

/** What each column offers beside the parts chosen before it, between two moments. */
export function dateColumns(chosen: readonly number[], min: readonly number[], max: readonly number[]): number[][] {
  return chosen.map((_, index) => {
    const isAt = (limit: readonly number[]) => limit.slice(0, index).every((part, before) => part === chosen[before])
    const daysOfMonth = new Date(chosen[0]!, chosen[1] ?? 1, 0).getDate()
    const last = index === 2 ? daysOfMonth : highest[index]!
    const from = isAt(min) ? min[index]! : lowest[index]!
    const to = isAt(max) ? Math.min(max[index]!, last) : last
    return Array.from({ length: Math.max(1, to - from + 1) }, (_each, offset) => from + offset)
  })
}

/** The nearest day between two moments, at the same time wherever they allow it. */
export function fitParts(parts: readonly number[], min: readonly number[], max: readonly number[]): number[] {
  const fitted = [...parts]
  for (const index of parts.keys()) {
    const column = dateColumns(fitted, min, max)[index]!
    const wanted = fitted[index]!
    const nearest = fitted[index] = Math.min(Math.max(wanted, column[0]!), column.at(-1)!)
    // Where the year or month is out of reach, the nearest day is that of the limit, not the same one of another month.
    if (nearest !== wanted) fitted.fill(nearest > wanted ? 0 : 31, index + 1, 3)
  }
  return fitted
}

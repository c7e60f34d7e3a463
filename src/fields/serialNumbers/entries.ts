import type { FormControl } from '../control.ts'
import { joinLists } from '@/utils/joinLists.ts'
import { readJson } from '@/utils/readJson.ts'

/** A serial number as lines keep it. */
export interface SerialEntry {
  serialName: string
  remark: string
  /** Of one that was chosen from the stock. */
  serialId?: string
  isEditSerial: 'false'
  isEditDesc: 'false'
  state: '1'
}

export const entryOf = (serialName: string, serialId?: string): SerialEntry =>
  ({ serialName, remark: '', serialId, isEditSerial: 'false', isEditDesc: 'false', state: '1' })

/** What a line holds; a text that cannot be read holds nothing. */
export const entriesIn = (serialData?: string) => readJson<SerialEntry[]>(serialData) ?? []

/** What a line holds that two people changed; of numbers that stayed, the remarks of who wrote them. */
export function joinEntries(...lists: [before?: string, mine?: string, stored?: string]): SerialEntry[] {
  const [before, mine, stored] = lists.map(entriesIn) as [SerialEntry[], SerialEntry[], SerialEntry[]]
  const nameOf = ({ serialName }: SerialEntry) => serialName
  return joinLists(before.map(nameOf), mine, stored, nameOf).map(entry => {
    const [had, held] = [before, mine].map(list => list.find(({ serialName }) => serialName === entry.serialName))
    return held && held.remark !== had?.remark ? held : entry
  })
}

export interface SerialRange {
  prefix: string
  /** As typed: its zeros belong to the first number. Serial numbers may be longer than what computers count exactly. */
  start: string
  step: string
  count: string
}

/** The numbers of a range, or why there is none. */
export function namesIn({ prefix, start, step, count }: SerialRange): string[] | string {
  if (!(Number(step) >= 1)) return '添加的递增率必须大于等于1'
  if (!(Number(count) >= 1)) return '添加的个数须大于等于1'
  return Array.from({ length: Number(count) }, (_, index) =>
    prefix + (index ? String(BigInt(start) + BigInt(step) * BigInt(index)).padStart(start.length, '0') : start))
}

/** A code may hold several numbers. */
export const namesInCode = (code: string) => code.split(/[，,；;\s]+/)

export function mistakeIn(entries: readonly SerialEntry[]): string | undefined {
  if (!entries.length) return '请添加序列号'
  const names = entries.map(({ serialName }) => serialName)
  if (names.includes('')) return '序列号不允许为空'
  return new Set(names).size < names.length ? '序列号不允许重复' : undefined
}

/** The first number that stands twice in the lines of a document. Products may have the same numbers. */
export function repeatedIn(lines: readonly Pick<FormControl, 'productId' | 'serialData'>[]): string | undefined {
  const seen = new Set<string>()
  return lines
    .flatMap(({ productId, serialData }) => entriesIn(serialData).map(({ serialName }) => ({ serialName, key: `${productId} ${serialName}` })))
    .find(({ key }) => seen.has(key) || !seen.add(key))?.serialName
}

/** Which of the names stand in the server's list, `[a, b]`. They may hold any character, commas too. */
export function namedIn(list: string, names: readonly string[]): string[] {
  const tight = (text: string) => `,${text.trim().replace(/\s*,\s*/g, ',')},`
  const listed = tight(list.trim().replace(/^\[|\]$/g, ''))
  return names.filter(name => listed.includes(tight(name)))
}

import type { ListField } from './layout.ts'
import { fieldType } from '@/fields/fieldType.ts'
import type { ListRecord, PickListColors, TotalData } from '@/services/advQuery.ts'

const wide = /[\u2e80-\uffff×]/
const widthIn = (narrow: number) => (text: string) => [...text].reduce((width, letter) => width + (wide.test(letter) ? 1 : narrow), 0)
const textWidth = widthIn(0.6)
const boldWidth = widthIn(0.65)

export function textOf(record: ListRecord, { name, type }: ListField): string {
  const value = String(record[name] ?? '')
  return fieldType(type).read?.(value) ?? value
}

/** How wide a column of a table wants to be, in letters of full width. */
export const columnWidth = (field: ListField, records: readonly ListRecord[], isBold: boolean) =>
  Math.max(...[field.label, ...records.map(record => textOf(record, field))].map(isBold ? boldWidth : textWidth))

/** The picture field that can lead every card: one in which no record has several. */
export const leadingPicture = (fields: readonly ListField[], records: readonly ListRecord[]) =>
  fields.find(({ type, name }) => {
    const { pictures } = fieldType(type)
    return pictures && records.every(record => pictures(String(record[name] ?? '')).length < 2)
  })

/**
 * The two columns of a list's cards share the width as their longest texts need it. Where `room`, counted in Chinese
 * characters, is too little for both, there is one.
 */
export function cardColumns([, ...body]: readonly ListField[], records: readonly ListRecord[], room = Infinity): string {
  const needs = [8, 8]
  /** What they need if the time of a date stands below its day. */
  const least = [8, 8]
  let column = 0
  for (const field of body) {
    if (!field.isHalf) column = 0
    else {
      const { tags } = fieldType(field.type)
      const texts = records.map(record => textOf(record, field))
      const around = Math.min(textWidth(field.label), 5.2) + (tags ? 1 : 0)
      needs[column] = Math.max(needs[column]!, around + Math.max(0, ...texts.map(textWidth)))
      const days = field.type === 'datetime' ? texts.map(text => text.slice(0, 10)) : texts
      least[column] = Math.max(least[column]!, around + Math.max(0, ...days.map(textWidth)))
      column = 1 - column
    }
  }
  if (least[0]! + least[1]! > room) return '1fr'
  // A letter's width, and the gap beside the label, are those of the cards' styles.
  const widthOf = (letters: number) => `calc(${(letters * 0.65).toFixed(2)}lh + var(--space-2))`
  return needs.map((need, place) => `minmax(${widthOf(least[place]!)}, ${need.toFixed(1)}fr)`).join(' ')
}

export type ColorFinder = (field: string, label: unknown) => string | undefined

export function colorFinder(pickList: readonly PickListColors[]): ColorFinder {
  const colors = new Map<string, string | undefined>()
  for (const [field, options] of pickList.flatMap(record => Object.entries(record))) {
    for (const { label, color } of options) {
      const key = `${field} ${label}`
      if (!colors.has(key)) colors.set(key, color)
    }
  }
  return (field, label) => colors.get(`${field} ${label as string}`)
}

/** How many records the list has, if the server tells. */
export function countIn(totalData: TotalData | undefined): number | undefined {
  const count = totalData?.find(entry => entry.totalCount)?.totalCount
  return count === undefined ? undefined : Number(count)
}

export function totalsLines(totalData: TotalData | null | undefined): string[] {
  const entries = (totalData ?? []).flatMap(entry => Object.entries(entry).slice(0, 1))
  const isCount = ([name]: [string, unknown]) => name === 'totalCount'
  return [
    ...entries.filter(isCount).flatMap(([, count]) => count === undefined ? [] : `共${count}笔记录`),
    ...entries.filter(entry => !isCount(entry)).map(([label, sum]) => `${label}:${sum ?? 0}`),
  ]
}

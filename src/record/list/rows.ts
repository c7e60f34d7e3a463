import type { ListField } from './layout.ts'
import { fieldType } from '@/fields/fieldType.ts'
import type { ListRecord, PickListColors, TotalData } from '@/services/advQuery.ts'

const wide = /[\u2e80-\uffff]/
const textWidth = (text: string) => [...text].reduce((width, letter) => width + (wide.test(letter) ? 1 : 0.6), 0)

/** How wide a column of a table wants to be, in letters of full width. */
export const columnWidth = ({ name, label }: ListField, records: readonly ListRecord[]) =>
  Math.max(...[label, ...records.map(record => String(record[name] ?? ''))].map(textWidth))

/** The picture that can lead every card of a list: a field in which no record has several. */
export const leadingPicture = (fields: readonly ListField[], records: readonly ListRecord[]) =>
  fields.find(({ type, name }) => {
    const { pictures } = fieldType(type)
    return pictures && records.every(record => pictures(String(record[name] ?? '')).length < 2)
  })

export type ColorFinder = (field: string, label: unknown) => string | undefined

/** Finds the colour of a choice by its field and its label; several lists may know a field. */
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

/** The number of records comes first, whatever the server's order. */
export function totalsLines(totalData: TotalData | null | undefined): string[] {
  const entries = (totalData ?? []).flatMap(entry => Object.entries(entry).slice(0, 1))
  const isCount = ([name]: [string, unknown]) => name === 'totalCount'
  return [
    ...entries.filter(isCount).map(([, count]) => `共${count}笔记录`),
    ...entries.filter(entry => !isCount(entry)).map(([label, sum]) => `${label}:${sum}`),
  ]
}

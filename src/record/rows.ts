import type { ColumnSort } from './listQuery.ts'
import { translate } from '@/core/translate.ts'
import type { ListRecord, PickListColors, TotalData } from '@/services/advQuery.ts'
import type { CardLayoutArea, CardLayoutCell, ColumnRecord } from '@/services/universal/lists.ts'
import { symbols } from '@/utils/tools/texts.ts'

/** "line" fills the card's width, "view" takes half of it, the empty text is never drawn. */
export type ShowModel = 'line' | 'view' | ''

/** The same layout ready for cards: the cells of all rows in one list. */
export interface CardArea {
  rows: (CardLayoutCell & { g_showModel: ShowModel })[]
  [more: string]: unknown
}

export interface CardCell {
  /** The field's label; "id" on the closing cell. */
  key: string
  /** A list of full addresses for pictures. */
  value?: string | number | string[] | null
  g_showModel: ShowModel
  type?: string
  name?: string
  /** Names the field in the cells of detail lines. */
  field?: string
}

export interface TableCell extends ColumnRecord {
  g_fieldValue: string | number
  /** The record's id, on the first cell of a row. */
  id?: string
}

export type CardRow = readonly CardCell[]

export type TableRow = readonly TableCell[]

export const businessUnit = 'BusinessUnit'
/** Says "是" for a department that cards leave out. */
export const hiddenUnitField = 'c__shifouyincang'

/** A field that shares its layout row takes half the card. */
export function cardAreas(layout: readonly CardLayoutArea[]): CardArea[] {
  return layout.map(area => ({
    ...area,
    rows: area.rows.flatMap(({ cells }) =>
      cells.map(cell => ({ ...cell, g_showModel: cells.length < 2 ? 'line' as const : 'view' as const }))),
  }))
}

interface CardContext {
  entity: string
  imgBucketDomain: string
}

export function cardRow(record: ListRecord, cells: CardArea['rows'], { entity, imgBucketDomain }: CardContext): CardRow {
  if (!cells.length || (entity === businessUnit && record[hiddenUnitField] === '是')) return []
  const shown = cells.map(({ label, name, type, g_showModel }): CardCell =>
    ({ key: label, name, type, g_showModel, value: cardValue(record[name], type, imgBucketDomain) }))
  return [...shown, { key: 'id', value: record.id, g_showModel: '', type: record.type as string | undefined }]
}

function cardValue(value: ListRecord[string], type: string, imgBucketDomain: string): CardCell['value'] {
  const text = String(value ?? '')
  if (type === 'money') return text === '0' ? '' : symbols(text)
  if (type === 'location') return text.split('$$')[0]
  if (type === 'picture') return text && text !== '[]' ? text.split('|').map(path => imgBucketDomain + path) : ''
  return value
}

export function tableRow(record: ListRecord, columns: readonly ColumnRecord[]): TableRow {
  return columns.map((column, index): TableCell => {
    const cell = { ...column, g_fieldValue: record[column.fieldName] ?? '' }
    return index ? cell : { ...cell, id: record.id }
  })
}

/** Saved values by field name, or one level down. */
export type EditedValues = Record<string, unknown> & { entityData?: Record<string, unknown> }

const editedValue = (values: EditedValues, name: string | undefined) =>
  name === undefined ? undefined : (name in values ? values : values.entityData ?? {})[name] as CardCell['value'] | undefined

/** A field that the values leave out keeps what it shows; one that they empty is emptied. */
export const editedCard = (row: CardRow, values: EditedValues, imgBucketDomain: string): CardRow => row.map(cell => {
  const value = editedValue(values, cell.name)
  if (value === undefined) return cell
  return { ...cell, value: Array.isArray(value) ? value : cardValue(value, cell.type ?? '', imgBucketDomain) }
})

export const editedTableRow = (row: TableRow, values: EditedValues): TableRow => row.map(cell => {
  const value = editedValue(values, cell.fieldName)
  return value === undefined ? cell : { ...cell, g_fieldValue: String(value ?? '') }
})

export const cardRowId = (row: CardRow) => row.find(({ key, g_showModel }) => key === 'id' && !g_showModel)?.value as string | undefined

export const tableRowId = (row: TableRow) => row[0]?.id

const wide = /[\u2e80-\uffff]/

/** How wide each column of a table wants to be, in letters of full width. */
export const columnWidths = (rows: readonly TableRow[]): number[] => (rows[0] ?? []).map(({ fieldLabel }, column) =>
  Math.max(...[fieldLabel, ...rows.map(row => String(row[column]!.g_fieldValue))].map(textWidth)))

const textWidth = (text: string) => [...text].reduce((width, letter) => width + (wide.test(letter) ? 1 : 0.6), 0)

/** The picture that can lead every card of a list: a field in which no record has several. */
export function leadingPicture(rows: readonly CardRow[]): string | undefined {
  const hasSeveral = (name: string | undefined) => (row: CardRow) =>
    row.some(cell => cell.name === name && Array.isArray(cell.value) && cell.value.length > 1)
  return rows[0]?.find(({ type, name }) => type === 'picture' && !rows.some(hasSeveral(name)))?.name
}

/** Finds the colour of a choice by its field and its label; several lists may know a field. */
export function colorFinder(pickList: readonly PickListColors[]) {
  const colors = new Map<string, string | undefined>()
  for (const [field, options] of pickList.flatMap(record => Object.entries(record))) {
    for (const { label, color } of options) {
      const key = `${field} ${label}`
      if (!colors.has(key)) colors.set(key, color)
    }
  }
  return (field: string | undefined, label: unknown) => colors.get(`${field} ${label as string}`)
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

const dateFields = ['createdOn', 'modifiedOn']

const sortable = (sortField: string, showName: string): ColumnSort =>
  ({ sortField, showName, choose: false, ascending: 'none' })

/** The dates of a record stand in front; with `addDates` also those that its layout lacks. */
export function sortColumns(fields: readonly { name: string; label: string }[], addDates: boolean): ColumnSort[] {
  const isDate = ({ name }: { name: string }) => dateFields.includes(name)
  const missing = [
    { name: 'modifiedOn', label: translate('universal.LastModifiedTime') },
    { name: 'createdOn', label: translate('universal.creationTime') },
  ].filter(({ name }) => addDates && !fields.some(field => field.name === name))
  return [...missing, ...fields.filter(isDate).reverse(), ...fields.filter(field => !isDate(field))]
    .map(({ name, label }) => sortable(name, label))
}

import type { ListRecord } from '@/services/advQuery.ts'
import type { MoneyKind } from '@/store/modules/home/addWater/kinds.ts'
import type { Period } from '@/utils/periods.ts'
import { amountIn } from '@/utils/tools/numbers.ts'

/** A record in a list of money that moved. */
export interface MoneyRow {
  kind: MoneyKind
  record: ListRecord
  /** The page that brought it, and its month then: a record that changes stays where it was. */
  page: number
  month: string
}

export const textOf = ({ record }: MoneyRow, field = '') => String(record[field] ?? '')
export const dayOf = (row: MoneyRow) => textOf(row, row.kind.date).slice(0, 10)
/** When it was written down, whatever day it is about. */
export const clockOf = (row: MoneyRow) => textOf(row, 'createdOn').slice(11, 19)

/** A page of each kind, in the order of the kinds. */
export type LoadedPage = readonly [receipts: MoneyRow[], payments: MoneyRow[], transfers: MoneyRow[], counts: MoneyRow[]]

const reversed = (rows: readonly MoneyRow[]) => [...rows].reverse()

/** The latest first. Receipts keep their order; the others find their places among them. */
export function byClock([receipts, ...others]: LoadedPage): MoneyRow[] {
  const rows = [...receipts]
  for (const row of others.flatMap(reversed)) {
    const place = rows.findIndex(other => clockOf(other) < clockOf(row))
    rows.splice(place < 0 ? rows.length : place, 0, row)
  }
  return rows
}

/** The last day first. */
export const byDay = ([receipts, payments, transfers, counts]: LoadedPage, { from, to }: Period): MoneyRow[] =>
  [...transfers, ...counts, ...receipts, ...reversed(payments)]
    .filter(row => dayOf(row) >= from && dayOf(row) <= to)
    .sort((one, other) => dayOf(other).localeCompare(dayOf(one)))

export interface MoneyMonth {
  key: string
  month: string
  rows: MoneyRow[]
  /** The first month of each page is open. */
  leads: boolean
}

/** The rows by month; each page starts anew, unless all of them are about one month. */
export function byMonth(rows: readonly MoneyRow[], joinsPages: boolean): MoneyMonth[] {
  const months = new Map<string, MoneyMonth>()
  let page = 0
  for (const row of rows) {
    const key = joinsPages ? row.month : `${row.page} ${row.month}`
    const known = months.get(key)
    if (known) known.rows.push(row)
    else months.set(key, { key, month: row.month, rows: [row], leads: row.page !== page })
    page = row.page
  }
  return [...months.values()]
}

/** What the rows of one side come to. */
export const sumOf = (rows: readonly MoneyRow[], side: MoneyKind['sign']) => rows
  .filter(({ kind }) => kind.sign === side)
  .reduce((sum, row) => sum + amountIn(textOf(row, row.kind.amount)), 0)

/*
 * Checks how the lists of the four kinds are merged by clock and by day, and how the merged rows
 * fall into months.
 */
import { expect, test } from 'vitest'
import { byClock, byDay, byMonth, type LoadedPage, type MoneyRow, sumOf } from './moneyRows.ts'
import { moneyKinds } from '@/store/modules/home/addWater/kinds.ts'

/** Records by kind, as "day clock" texts in the order in which they were loaded. */
function loaded(...lists: string[][]): LoadedPage {
  // Lists go to the kinds by position; a kind without one stays empty.
  return moneyKinds.map((kind, position) => (lists[position] ?? []).map((moment): MoneyRow => {
    const [day = '', clock] = moment.split(' ')
    const record = { id: `${kind.name}${moment}`, [kind.date]: day, [kind.amount]: '10.50', createdOn: `2026-03-09 ${clock}:00` }
    return { kind, record, page: 1, month: day.slice(0, 7) }
  })) as unknown as LoadedPage
}

const ids = (rows: readonly MoneyRow[]) => rows.map(({ record }) => record.id)

test('a day shows first what was written down last; receipts keep their order', () => {
  const page = loaded(['1 09:00', '1 15:00'], ['1 16:00', '1 08:00'], ['1 09:00'], ['1 12:00'])
  // Payments are placed from the end: 08:00 goes last, 16:00 first. The transfer of 09:00 then
  // stops before 08:00, as equal clocks do not count as earlier.
  expect(ids(byClock(page))).toEqual(['付款1 16:00', '盘点1 12:00', '回款1 09:00', '回款1 15:00', '转账1 09:00', '付款1 08:00'])
})

test('a week shows its last day first, and each month of each page by itself', () => {
  const page = loaded(['2026-03-01 09:00', '2026-02-28 09:00'], ['2026-03-01 08:00', '2026-03-01 07:00'], ['2026-03-01 06:00'], ['2026-03-02 06:00'])
  const rows = byDay(page, { from: '2026-02-23', to: '2026-03-01' })
  // The count of 2 March lies outside the period. Within a day the sort keeps transfers, receipts,
  // then reversed payments.
  expect(ids(rows)).toEqual(['转账2026-03-01 06:00', '回款2026-03-01 09:00', '付款2026-03-01 07:00', '付款2026-03-01 08:00', '回款2026-02-28 09:00'])

  const [march, february, ...more] = byMonth([...rows, { ...rows[0]!, page: 2 }], false)
  expect([march!.leads, february!.leads, more.map(({ month, leads }) => [month, leads])]).toEqual([true, false, [['2026-03', true]]])
  // March holds one receipt and two payments of 10.50; its transfer counts on neither side.
  expect([sumOf(march!.rows, 'income'), sumOf(march!.rows, 'expense')]).toEqual([10.5, 21])
  expect(byMonth([...rows.slice(0, 4), { ...rows[0]!, page: 2 }], true)).toHaveLength(1)
})

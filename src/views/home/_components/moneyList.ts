/*
 * Loads one page of each kind of money record at a time and merges them into one list, by clock
 * for a day and by day for longer periods. The pager keeps the rows, and `follow` patches or
 * reloads them when records change.
 */
import { byClock, byDay, type LoadedPage, type MoneyRow } from './moneyRows.ts'
import { toast } from '@/platform/index.ts'
import { equals, type ListRecord } from '@/services/advQuery.ts'
import { type MoneyKind, moneyKinds, ofPeriod } from '@/store/modules/home/addWater/kinds.ts'
import type { Period, PeriodLength } from '@/utils/periods.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { createPager } from '@/utils/pager.ts'

/** What was written down for a period, of all kinds. */
export function createMoneyList(length: PeriodLength, period: () => Period) {
  const pager = createPager<MoneyRow>({ load, key: ({ record }) => record.id })

  async function load(page: number, isCurrent: () => boolean): Promise<readonly MoneyRow[] | null> {
    const asked = period()
    const replies = await Promise.all(moneyKinds.map(kind =>
      kind.list(page, { type: 'AND', filters: ofPeriod(kind, asked.from, asked.to) })))
    // Checked before the failures, so that an overtaken load shows no toast.
    if (!isCurrent()) return null
    const failures = replies.filter(({ success }) => !success)
    // One failed kind fails the whole page; equal messages are shown once.
    if (failures.length) {
      toast([...new Set(failures.map(({ msg }) => msg))].join(), 2000)
      return null
    }
    const loaded = replies.map(({ data }, index) => data.data.map(record => rowOf(moneyKinds[index]!, record, page)))
    // Both functions tell the kinds apart by position, so `loaded` must keep the order of
    // moneyKinds.
    return length === 'day' ? byClock(loaded as unknown as LoadedPage) : byDay(loaded as unknown as LoadedPage, asked)
  }

  const rowOf = (kind: MoneyKind, record: ListRecord, page: number): MoneyRow =>
    ({ kind, record, page, month: String(record[kind.date]).slice(0, 7) })

  /** Changed records are read again where they stand; for anything else the list is. */
  async function follow(changes: readonly RecordChange[]) {
    // Created, deleted or unlisted records give no row here, and a single one of them leads to the
    // refresh below.
    const changed = changes.map(({ id, how }) => how === 'updated' && pager.rows.value.find(({ record }) => record.id === id))
    const read = await Promise.all(changed.map(async row => {
      if (!row) return undefined
      const { kind, record: { id } } = row
      const { data } = await kind.list(1, { type: 'AND', filters: [equals(kind.id, id)] })
      return data?.data[0]
    }))
    if (read.includes(undefined)) return pager.refresh()
    const fresh = new Map(read.map(record => [record!.id, record!]))
    // Only `record` is replaced: page and month stay, even if the date has changed.
    pager.rows.value = pager.rows.value.map(row => ({ ...row, record: fresh.get(row.record.id) ?? row.record }))
  }

  return { ...pager, follow }
}

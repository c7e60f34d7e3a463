import { defineStore } from 'pinia'
import { filterFields } from './filterFields.ts'
import { onSessionReset } from '@/core/session.ts'
import { onEvent } from '@/platform/index.ts'
import { createFeed, type Feed } from '@/posts/feed.ts'
import type { FeedKind } from '@/posts/item.ts'
import { createFilter, type RecordFilter } from '@/record/list/filter.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { pageSize } from '@/utils/pager.ts'

/** A feed with its filter, and how far down its user had read. */
export interface OpenFeed {
  feed: Feed
  filter: RecordFilter
  top: number
}

/** In milliseconds. */
const staysFor = 5 * 60_000

/** The feeds whose pages were closed: whoever soon opens one again goes on where they were, all others read the news. */
export const useCommunalHome = defineStore('communal/home/home', () => {
  const closed = new Map<FeedKind, OpenFeed & { closedAt: number; missed: RecordChange[] }>()

  onEvent('recordChanged', changes => closed.forEach(({ missed }) => missed.push(...changes)))

  function open(options: Parameters<typeof createFeed>[0]): OpenFeed {
    const { kind, ofThisWeek, chartFilter } = options
    const known = closed.get(kind)
    if (!known || ofThisWeek || chartFilter) {
      const feed = createFeed(options)
      void feed.list.start()
      return { feed, filter: createFilter(kind, filterFields(kind)), top: 0 }
    }
    closed.delete(kind)
    const { feed: { list }, top, closedAt, missed } = known
    const goesOn = top > 0 && list.reach() > 0 && Date.now() < closedAt + staysFor
    void (goesOn ? list.follow(missed) : list.refresh())
    if (list.reach()) return known
    // The first page takes the place of all rows: whoever had read on below it by then would lose their card.
    list.items = list.items.slice(0, pageSize)
    return { ...known, top: 0 }
  }

  /** What was narrowed from outside is asked for anew. */
  function close(opened: OpenFeed) {
    const { feed } = opened
    feed.list.stop()
    if (!feed.ofThisWeek && !feed.chart) closed.set(feed.kind, { ...opened, closedAt: Date.now(), missed: [] })
  }

  const RESET_CACHE_DATA = () => closed.clear()
  onSessionReset(RESET_CACHE_DATA)

  return { open, close, RESET_CACHE_DATA }
})

import { defineStore } from 'pinia'
import { filterFields } from './filterFields.ts'
import { onSessionReset } from '@/core/session.ts'
import { onEvent } from '@/platform/index.ts'
import { createFeed, type Feed } from '@/posts/feed.ts'
import type { FeedKind } from '@/posts/item.ts'
import { createFilter, type RecordFilter } from '@/record/list/filter.ts'
import type { RecordChange } from '@/utils/changes.ts'

/** A feed with its filter, and how far down its user had read. */
export interface OpenFeed {
  feed: Feed
  filter: RecordFilter
  top: number
}

/** The feeds whose pages were closed: whoever opens one again finds it as they left it. */
export const useCommunalHome = defineStore('communal/home/home', () => {
  const closed = new Map<FeedKind, OpenFeed & { missed: RecordChange[] }>()

  onEvent('recordChanged', changes => closed.forEach(({ missed }) => missed.push(...changes)))

  function open(options: Parameters<typeof createFeed>[0]): OpenFeed {
    const { kind, ofThisWeek, chartFilter } = options
    const known = closed.get(kind)
    if (known && !ofThisWeek && !chartFilter) {
      closed.delete(kind)
      void known.feed.list.follow(known.missed)
      return known
    }
    return { feed: createFeed(options), filter: createFilter(kind, filterFields(kind)), top: 0 }
  }

  /** What was narrowed from outside is asked for anew. */
  function close({ feed, filter, top }: OpenFeed) {
    feed.list.stop()
    if (!feed.ofThisWeek && !feed.chart) closed.set(feed.kind, { feed, filter, top, missed: [] })
  }

  const RESET_CACHE_DATA = () => closed.clear()
  onSessionReset(RESET_CACHE_DATA)

  return { open, close, RESET_CACHE_DATA }
})

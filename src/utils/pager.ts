import { type Ref, shallowReactive, shallowRef } from 'vue'

export const pageSize = 20

/** As many at once as one page of an answer holds. */
export const inPages = <Row>(rows: readonly Row[]): Row[][] =>
  Array.from({ length: Math.ceil(rows.length / pageSize) }, (_, page) => rows.slice(page * pageSize, (page + 1) * pageSize))

export interface PagerOptions<Row> {
  /**
   * Loads one page of so many records; null when that failed, and the user was told. While it runs, another question may replace it:
   * its rows are then dropped.
   */
  load(position: number, isCurrent: () => boolean, count: number): Promise<readonly Row[] | null>
  /** What `position` counts: pages from 1, or records from 0. */
  counts?: 'pages' | 'records'
  /** Which page tells that nothing follows; a short first page never does. */
  endsAt?: 'empty' | 'short'
  /** Drops rows that came before, and those without a key: records move between pages while a list is read. */
  key?(row: Row): string | undefined
  /**
   * Where records are counted, each page can begin with the last one that was read. If nothing known comes, colleagues have taken some
   * away, and others have moved up past the page: it is asked for from further up.
   */
  joins?: boolean
}

/** By position; null for a page that got lost. */
export type ReadPages<Row> = ReadonlyMap<number, readonly Row[] | null>

export interface Pager<Row> {
  readonly rows: Ref<readonly Row[]>
  readonly state: { more: boolean; loading: 'first' | 'next' | null; failed: boolean }
  /** Asks a new question: the rows of the former one go. False when it failed, or was replaced by the next. */
  start(): Promise<boolean>
  /** Asks the same question again, from the first page on; the rows stay until the answer comes. */
  refresh(): Promise<boolean>
  /** Loads the page that comes next, or the one that failed. Does nothing during a load and at the end. */
  next(): Promise<boolean>
  /** Drops rows. Those on the server have moved up, so the last page is asked for again, unless it has just been read. */
  drop(isGone: (row: Row) => boolean, pages?: ReadPages<Row>): Promise<boolean>
  /** How many records of the server's list were read. */
  reach(): number
  /** So many rows have left what was read of the server's list, now or up to there, and stay here: the next page begins earlier. */
  moveUp(count: number, reach?: number): void
  stop(): void
}

export function createPager<Row>(
  { load, counts = 'pages', endsAt = 'empty', key, joins = false }: PagerOptions<Row>,
): Pager<Row> {
  const rows = shallowRef<readonly Row[]>([])
  const state = shallowReactive<Pager<Row>['state']>({ more: true, loading: null, failed: false })
  /** How many records of the server's list were read, less those that have left these since. */
  let read = 0
  /** The next page takes the place of all rows. */
  let startsOver = true
  /** So many known records came without a new one. A server that never ends with them repeats itself. */
  let repeated = 0
  let turn = 0

  async function run(pages?: ReadPages<Row>): Promise<boolean> {
    const mine = ++turn
    const isFirst = startsOver
    const before = read
    const overlap = joins && read > 0 ? 1 : 0
    const start = Math.max(0, counts === 'pages' ? read - read % pageSize : read - overlap)
    const position = counts === 'pages' ? start / pageSize + 1 : start
    Object.assign(state, { loading: isFirst ? 'first' : 'next', failed: false })
    let page: readonly Row[] | null = null
    try {
      page = pages?.get(position) ?? await load(position, () => mine === turn, pageSize + overlap)
    } finally {
      if (mine === turn) Object.assign(state, { loading: null, failed: !page })
    }
    if (mine !== turn || !page) return false
    const shown = isFirst ? [] : rows.value
    const seen = new Set(key && shown.map(key))
    const joint = page.findIndex(row => seen.has(key?.(row)))
    if (overlap && start && joint < 0) {
      read -= pageSize
      return run()
    }
    startsOver = false
    // What stands above known ones is new, and comes when the list is refreshed.
    const fresh = unseen(start < before && joint > 0 ? page.slice(joint) : page, seen)
    rows.value = [...shown, ...fresh]
    repeated = fresh.length ? 0 : repeated + page.length
    const isLast = page.length <= overlap || endsAt === 'short' && !isFirst && page.length < pageSize
    state.more = !isLast && repeated < rows.value.length + 10 * pageSize
    // What has left while the page was on its way counts, too.
    read += start + (joins ? page.length : pageSize) - before
    return true
  }

  function unseen(page: readonly Row[], seen: Set<string | undefined>): readonly Row[] {
    if (!key) return page
    return page.filter(row => {
      const id = key(row)
      return id !== undefined && !seen.has(id) && seen.add(id)
    })
  }

  function refresh() {
    read = 0
    startsOver = true
    state.more = true
    return run()
  }

  return {
    rows,
    state,
    start() {
      rows.value = []
      return refresh()
    },
    refresh,
    next: async () => !state.loading && state.more && run(),
    drop(isGone, pages) {
      const kept = rows.value.filter(row => !isGone(row))
      const gone = rows.value.length - kept.length
      rows.value = kept
      read -= gone
      // What colleagues have added at its top comes with it.
      startsOver ||= !joins && gone > 0 && read < pageSize
      return run(pages)
    },
    reach: () => read,
    moveUp(count, reach = read) {
      state.more ||= reach < read
      read = Math.min(read, reach) - count
    },
    stop() {
      turn++
      state.loading = null
    },
  }
}

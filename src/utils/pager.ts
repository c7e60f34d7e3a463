import { type Ref, shallowReactive, shallowRef } from 'vue'

export const pageSize = 20
/** For pages of which each begins with the last record of the one before. */
export const joinedSize = pageSize + 1

/** As many at once as one page of an answer holds. */
export const inPages = <Row>(rows: readonly Row[]): Row[][] =>
  Array.from({ length: Math.ceil(rows.length / pageSize) }, (_, page) => rows.slice(page * pageSize, (page + 1) * pageSize))

export interface PagerOptions<Row> {
  /**
   * Loads one page; null when that failed, and the user was told. While it runs, another question may replace it: its rows are
   * then dropped.
   */
  load(position: number, isCurrent: () => boolean): Promise<readonly Row[] | null>
  /** What `position` counts: pages from 1, or records from 0. */
  counts?: 'pages' | 'records'
  /** Which page tells that nothing follows; a short first page never does. */
  endsAt?: 'empty' | 'short'
  /** Drops rows that came before, and those without a key: records move between pages while a list is read. */
  key?(row: Row): string | undefined
  /**
   * Where records are counted, each further page begins with the last one that was read. If nothing known comes, colleagues have taken
   * some away, and others have moved up past the page: it is asked for from further up.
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
  refresh(pages?: ReadPages<Row>): Promise<boolean>
  /** Loads the page that comes next, or the one that failed. Does nothing during a load and at the end. */
  next(): Promise<boolean>
  /** Drops rows. Those on the server have moved up, so the last page is asked for again, unless it has just been read. */
  drop(isGone: (row: Row) => boolean, pages?: ReadPages<Row>): Promise<boolean>
  /** How many records of the server's list were read; none while the first page has to come anew. */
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
  let turn = 0

  async function run(pages?: ReadPages<Row>): Promise<boolean> {
    const mine = ++turn
    const isFirst = startsOver
    const before = read
    const joint = joins && read ? 1 : 0
    const start = counts === 'pages' ? read - read % pageSize : read - joint
    const position = counts === 'pages' ? start / pageSize + 1 : start
    Object.assign(state, { loading: isFirst ? 'first' : 'next', failed: false })
    let page: readonly Row[] | null = null
    try {
      page = pages?.get(position) ?? await load(position, () => mine === turn)
    } finally {
      if (mine === turn) Object.assign(state, { loading: null, failed: !page })
    }
    if (mine !== turn || !page) return false
    const shown = isFirst ? [] : rows.value
    const fresh = unseen(page, shown)
    if (joint && start && fresh.length === page.length) {
      moveUp(pageSize)
      return run()
    }
    startsOver = false
    rows.value = [...shown, ...fresh]
    state.more = page.length > joint && (endsAt === 'empty' || isFirst || page.length >= pageSize)
    // What has left while the page was on its way counts, too.
    read += start + (joins ? page.length : pageSize) - before
    return true
  }

  function unseen(page: readonly Row[], shown: readonly Row[]): readonly Row[] {
    if (!key) return page
    const seen = new Set(shown.map(key))
    return page.filter(row => {
      const id = key(row)
      return id !== undefined && !seen.has(id) && seen.add(id)
    })
  }

  function refresh(pages?: ReadPages<Row>) {
    read = 0
    startsOver = true
    state.more = true
    return run(pages)
  }

  function moveUp(count: number, reach = read) {
    state.more ||= reach < read
    read = Math.max(0, Math.min(read, reach) - count)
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
      moveUp(rows.value.length - kept.length)
      rows.value = kept
      // A single page is read anew as a whole. In feeds, what its user has completed would go with that.
      if (counts === 'pages' && Math.max(read, kept.length) < pageSize) {
        read = 0
        startsOver = true
      }
      return run(pages)
    },
    reach: () => read,
    moveUp,
    stop() {
      turn++
      state.loading = null
    },
  }
}

import { type Ref, shallowReactive, shallowRef } from 'vue'

export const pageSize = 20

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
  drop(isGone: (row: Row) => boolean, read?: ReadPages<Row>): Promise<boolean>
  stop(): void
}

export function createPager<Row>(
  { load, counts = 'pages', endsAt = 'empty', key }: PagerOptions<Row>,
): Pager<Row> {
  const first = counts === 'pages' ? 1 : 0
  const step = counts === 'pages' ? 1 : pageSize
  const rows = shallowRef<readonly Row[]>([])
  const state = shallowReactive<Pager<Row>['state']>({ more: true, loading: null, failed: false })
  let position = first
  let turn = 0

  async function run(read?: ReadPages<Row>): Promise<boolean> {
    const mine = ++turn
    const isFirst = position === first
    Object.assign(state, { loading: isFirst ? 'first' : 'next', failed: false })
    let page: readonly Row[] | null = null
    try {
      page = read?.get(position) ?? await load(position, () => mine === turn)
    } finally {
      if (mine === turn) Object.assign(state, { loading: null, failed: !page })
    }
    if (mine !== turn || !page) return false
    rows.value = isFirst ? unseen(page, []) : [...rows.value, ...unseen(page, rows.value)]
    state.more = page.length > 0 && (endsAt === 'empty' || isFirst || page.length >= pageSize)
    position += step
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

  function refresh() {
    position = first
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
    drop(isGone, read) {
      rows.value = rows.value.filter(row => !isGone(row))
      position = Math.max(first, position - step)
      return run(read)
    },
    stop() {
      turn++
      state.loading = null
    },
  }
}

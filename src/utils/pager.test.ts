/*
 * Answers the pager's questions by hand, so that a test decides when a page comes, fails or
 * arrives too late. Loads are started without awaiting them, since they cannot finish before their
 * answer; then rows, state and the positions asked for are compared. The last test lets seeded
 * random feeds change underneath the pager instead, and checks only what must hold whatever
 * happened.
 */
import { expect, test } from 'vitest'
import { createPager, type PagerOptions } from './pager.ts'

/** A server whose answers the test gives, in any order. */
function slowServer(options: Partial<PagerOptions<string>> = {}) {
  const asked: { position: number; answer: (page: string[] | null) => Promise<void> }[] = []
  const pager = createPager<string>({
    ...options,
    load: position => new Promise(resolve => {
      // The timer fires after the pager's pending promise steps; without it, expectations would
      // still see the old rows.
      asked.push({ position, answer: async page => (resolve(page), await new Promise(done => setTimeout(done))) })
    }),
  })
  return { pager, asked, last: () => asked.at(-1)! }
}

const page = (prefix: string, count: number) => Array.from({ length: count }, (_, index) => `${prefix}${index}`)

test.each([
  ['an empty page ends the list', {}, [20, 5, 0], [1, 2, 3]],
  ['a short page ends the list, but never the first', { endsAt: 'short' }, [3, 20, 19], [1, 2, 3]],
  ['records are counted from 0, as many as were asked for', { counts: 'records' }, [22, 20, 0], [0, 20, 40]],
] as const)('%s', async (_, options, sizes, positions) => {
  const { pager, asked, last } = slowServer(options)
  void pager.refresh()
  for (const [index, size] of sizes.entries()) {
    expect(pager.state.more).toBe(true)
    await last().answer(page(`${index}-`, size))
    // After the third page this must ask nothing, or a fourth position would appear. Where 22
    // records came first, the next position is still 20: without `joins` the pager advances by
    // `pageSize`.
    void pager.next()
  }
  expect(asked.map(({ position }) => position)).toEqual(positions)
  expect(pager.rows.value).toHaveLength(sizes[0] + sizes[1] + sizes[2])
})

test('the newest query wins, and nothing more is asked while it runs', async () => {
  const { pager, asked } = slowServer()
  const replaced = pager.refresh()
  const newest = pager.refresh()
  expect(await pager.next()).toBe(false)
  expect(asked).toHaveLength(2)
  await asked[1]!.answer(['new'])
  // By now `turn` has moved on, so this page is dropped and `replaced` gives false.
  await asked[0]!.answer(['old'])
  expect([await replaced, await newest]).toEqual([false, true])
  expect(pager.rows.value).toEqual(['new'])
})

test('a failed page is asked for again, and none is skipped', async () => {
  const { pager, last } = slowServer()
  void pager.refresh()
  await last().answer(['a'])
  void pager.next()
  await last().answer(null)
  expect(pager.state).toEqual({ more: true, loading: null, failed: true })
  expect(pager.rows.value).toEqual(['a'])
  void pager.next()
  // The failure left `read` at 20, so the position is 20 / 20 + 1 = 2 once more.
  expect(last().position).toBe(2)
  await last().answer(['b'])
  expect(pager.rows.value).toEqual(['a', 'b'])
})

test('after a failed refresh the next page is the first one of the new query', async () => {
  const { pager, last } = slowServer()
  void pager.refresh()
  await last().answer(['old'])
  void pager.refresh()
  await last().answer(null)
  // The failed refresh left `startsOver` set, so this page replaces `old` instead of following it.
  void pager.next()
  await last().answer(['new'])
  expect(pager.rows.value).toEqual(['new'])
})

test('a record that moved to the next page is shown once', async () => {
  const { pager, last } = slowServer({ key: row => row })
  void pager.refresh()
  await last().answer(['a', 'b'])
  void pager.next()
  await last().answer(['b', 'c'])
  expect(pager.rows.value).toEqual(['a', 'b', 'c'])
})

test('when a record is gone, the one that moved up from the next page is not skipped', async () => {
  const { pager, asked, last } = slowServer({ key: row => row })
  void pager.refresh()
  await last().answer(['a', 'b'])
  void pager.next()
  await last().answer(['c', 'd'])
  void pager.drop(row => row === 'b')
  expect(pager.rows.value).toEqual(['a', 'c', 'd'])
  // Two pages made `read` 40 and the drop makes it 39; 39 - 39 % 20 = 20, where page 2 begins.
  expect(last().position).toBe(2)
  await last().answer(['d', 'e'])
  expect(pager.rows.value).toEqual(['a', 'c', 'd', 'e'])
  const count = asked.length
  await pager.drop(row => row === 'd', new Map([[1, ['a', 'c']], [2, ['e', 'f']]]))
  expect(pager.rows.value).toEqual(['a', 'c', 'e', 'f'])
  expect(asked).toHaveLength(count)
})

test.each([
  ['a short feed', { counts: 'records', joins: true }, 3, 0],
  ['a sorted list', { counts: 'pages' }, 21, 1],
] as const)('in %s, what has left the server\'s list stays on the screen when another row is deleted', async (_, options, count, position) => {
  const { pager, last } = slowServer({ ...options, key: row => row })
  const rows = page('', count)
  void pager.start()
  await last().answer(rows)
  // In the feed, `read` falls from 3 to 1 here and to 0 with the drop; in the sorted list, from 20
  // to 0. There, the 20 rows kept are just enough to prevent a fresh start, which would lose those
  // that left.
  pager.moveUp(count - 1)
  void pager.drop(row => row === '1')
  expect(last().position).toBe(position)
  await last().answer(rows.slice(-1))
  expect(pager.rows.value).toEqual(rows.filter(row => row !== '1'))
})

test.each(['empty', 'short'] as const)('a feed comes whole, and once, to its %s page, whatever is added, completed, reopened and deleted', async endsAt => {
  for (let seed = 1; seed <= 400; seed++) {
    let state = seed * 7919
    // A seed repeats its sequence, so the feed number in a failed expectation is enough to replay
    // it.
    const random = (below: number) => (state = state * 48271 % 2147483647) % below
    const anyOf = (ids: Iterable<number>) => [...ids][random([...ids].length || 1)]!
    let written = random(70)
    const listed = new Set(Array(written).keys())
    // `always` ends up with the records that were there from the start and never left; only these
    // must be shown.
    const [completed, deleted, always] = [new Set<number>(), new Set<number>(), new Set(listed)]
    /** The newest come first. */
    const read = (first: number) => [...listed].sort((a, b) => b - a).slice(first, first + 21)
    function leave(id: number, to?: Set<number>) {
      for (const ids of [listed, completed, always]) ids.delete(id)
      to?.add(id)
    }

    let asked = 0
    const pager = createPager<number>({
      counts: 'records', endsAt, joins: true, key: String,
      async load(first) {
        // A pager that asks without end fails here instead of hanging.
        expect(++asked, `questions of feed ${seed}`).toBeLessThan(50)
        const before = read(first)
        live()
        // The answer may show the list as it was before or after the changes made on the way.
        return random(2) ? before : read(first)
      },
    })
    const acts = [
      () => { for (let more = random(4) ? 1 : 20; more; more--) listed.add(written++) },
      () => { if (completed.size) listed.add(anyOf(completed)) },
      () => { if (listed.size) leave(anyOf(listed), random(2) ? completed : undefined) },
      // Of these two, the list hears: its user has done them.
      () => {
        const open = pager.rows.value.filter(id => listed.has(id))
        if (open.length) leave(anyOf(open), completed)
        pager.moveUp(open.length && 1)
      },
      () => {
        const id = anyOf(pager.rows.value)
        // An empty screen gives undefined here. The first load runs inside `pager.start()`, before
        // `loading` is initialised, so this return also keeps the assignment below from throwing
        // then.
        if (id === undefined) return
        leave(id, deleted)
        loading = pager.drop(each => each === id)
      },
    ]
    let left = random(12)
    function live() {
      for (; left && random(2); left--) acts[random(acts.length)]!()
    }

    let loading = pager.start()
    // A drop during a load puts a new promise into `loading`, so one await is not enough: this
    // repeats until it stays the same.
    const settle = async () => { for (let last; last !== loading;) await (last = loading) }
    for (await settle(); pager.state.more; await settle()) {
      live()
      await settle()
      loading = pager.next()
    }
    const shown = pager.rows.value
    expect([...always].filter(id => !shown.includes(id)), `missing in feed ${seed}`).toEqual([])
    expect(shown.filter((id, index) => deleted.has(id) || shown.indexOf(id) < index), `too much in feed ${seed}`).toEqual([])
  }
})

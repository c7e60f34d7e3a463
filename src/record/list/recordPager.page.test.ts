/*
 * Runs the record pager against a small server made of a map from id to place, whose order shifts
 * as soon as a record changes. `openList` wires both together and logs the questions asked: a page
 * number for `load`, "some" for `ask`. Two tests check exact questions, and the last one mixes
 * random changes with scrolling to show that no row is lost or repeated.
 */
import { expect, test } from 'vitest'
import { createRecordPager } from './recordPager.ts'
import { ResponseData } from '@/core/request/types.ts'
import type { ListRecord, RecordPage } from '@/services/advQuery.ts'
import { idFields } from '@/utils/remember.ts'

/** A sorted list of so many records, on a server that moves one as soon as it is changed. */
function openList(count: number) {
  const places = new Map(Array.from({ length: count }, (_, place) => [`${place}`, place]))
  // The place is also part of the record, so a row shows whether it was read again after a change.
  const sorted = () => [...places].sort(([, a], [, b]) => a - b).map(([id, place]): ListRecord => ({ id, place: `${place}` }))
  const asked: (number | 'some')[] = []
  // With the id field known beforehand, the pager need not read a record to learn it.
  idFields.set('Thing', 'thingId')
  const list = createRecordPager({
    entity: 'Thing',
    async load(page) {
      asked.push(page)
      // Pages count from 1: page 2 is the slice from 20 to 40.
      return sorted().slice(page * 20 - 20, page * 20)
    },
    async ask({ filters }) {
      asked.push('some')
      return new ResponseData<RecordPage>().setData({ data: sorted().filter(({ id }) => filters.some(({ value }) => value === id)).slice(0, 20) })
    },
  })
  return {
    list, places, asked,
    shown: () => list.rows.value.map(({ id }) => id),
    change(id: string, place?: number) {
      // Without a place the record leaves the list, yet is still reported as updated, as when it
      // was given away rather than deleted.
      if (place === undefined) places.delete(id)
      else places.set(id, place)
      return list.follow([{ entity: 'Thing', id, how: 'updated' }])
    },
  }
}

// Record 25 is in row 26, so page 2 is read again; it is no longer there, hence "some". Moved to
// the front, it leaves pages 1 and 2 holding the same 40 records, and page 3 follows. Moved to the
// end, it lets record 40 slip onto page 2, which must be read once more before page 3.
test.each([
  ['up', -1, [1, 2, 2, 'some', 3]],
  ['to the end', 99, [1, 2, 2, 'some', 2, 3]],
] as const)('a record that was changed, and has moved %s, stays in its place, and the next page lacks none', async (_, place, questions) => {
  const { list, shown, change, asked } = openList(50)
  await list.start()
  await list.next()
  await change('25', place)
  // New content in the old row: index 25, although the server now has it elsewhere.
  expect(list.rows.value[25]).toEqual({ id: '25', place: `${place}` })
  while (shown().length < 50 && await list.next());
  expect(asked).toEqual(questions)
  expect(shown()).toEqual(Array.from({ length: 50 }, (_, id) => `${id}`))
})

test('when the last record was given away, nothing is asked about it', async () => {
  const { list, shown, change, asked } = openList(1)
  await list.start()
  await change('0')
  expect(shown()).toEqual([])
  // The second reading of page 1 came back empty, which settles it without a "some".
  expect(asked).toEqual([1, 1])
})

test('none is missing or comes twice in a sorted list, whatever its user changes while they read it', async () => {
  for (let seed = 1; seed <= 200; seed++) {
    let state = seed * 7919
    // The same seed repeats the same run, so the list number in a failure is enough to replay it.
    const random = (below: number) => (state = state * 48271 % 2147483647) % below
    const { list, shown, places, change, asked } = openList(random(90))
    let [top, end] = [0, 100]
    await list.start()
    for (let left = random(12); list.state.more; await list.next()) {
      for (; left && random(3); left--) {
        // An empty list would mean a remainder by zero, which is NaN; with 1 the id is undefined,
        // and a new record is added instead.
        const id = shown()[random(shown().length || 1)]
        // The whole array is built before one entry is picked, so `top` and `end` move on each
        // time and no end place is used twice. The half puts a record between two whole places;
        // undefined removes it.
        const where = [--top, ++end, ++end, random(90) + 0.5, undefined][random(5)]
        // A colleague adds one, or the user changes one, and scrolls on before the list has heard of it.
        if (!id || !random(4)) places.set(`new ${left}`, random(2) ? --top : ++end)
        else await Promise.all([change(id, where), random(2) && list.next()])
      }
      // Stops a list that would go on asking without reaching its end.
      expect(asked.length, `questions of list ${seed}`).toBeLessThan(99)
    }
    // New records are left out, as the list is never told of them and they may stand above what
    // was read.
    const missing = [...places.keys()].filter(id => !id.startsWith('new') && !shown().includes(id))
    expect(missing, `missing in list ${seed}`).toEqual([])
    expect(shown().filter((id, index) => !places.has(id) || shown().indexOf(id) < index), `too much in list ${seed}`).toEqual([])
  }
})

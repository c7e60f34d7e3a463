/*
 * Pins down how the forms of `applyStatus` sort a record: empty, zero or false can be claimed, a
 * set one released, and undefined allows neither.
 */
import { expect, test } from 'vitest'
import type { OpenRecord } from '../page/openRecord.ts'
import { canBeClaimed, isClaimed } from './pools.ts'

test.each([
  [0, 'claimed'], ['', 'claimed'], [false, 'claimed'],
  [1, 'released'], ['1', 'released'], [true, 'released'],
  [undefined, 'left alone'],
])('a record whose state in its pool is %j can be %s', (applyStatus, expected) => {
  // One field is enough, as both functions read nothing else.
  const record = { applyStatus } as OpenRecord
  expect(canBeClaimed(record) ? 'claimed' : isClaimed(record) ? 'released' : 'left alone').toBe(expected)
})

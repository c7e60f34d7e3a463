/*
 * Runs one sequence on fake time, because the marks in storage and the running timer carry over
 * from one step to the next.
 */
import { expect, test, vi } from 'vitest'
import { storage } from '../storage.ts'
import { needsFreshReply } from './freshness.ts'

const [write, watched, always] = ['/gw/customentity/add', '/gw/event/GetQueryListView', '/gw/workFlow/GetStepData']
const assigning = '/gw/assignAndShare/assign'
const unread = '/gw/message/GetUnReadMessageCount'

test('after a write, watched reads go past the caches until three seconds after the first of them', () => {
  vi.useFakeTimers()
  storage.remove('url_list')
  expect([watched, always, assigning, unread].map(needsFreshReply)).toEqual([true, true, true, false])

  needsFreshReply(write)
  // No timer runs before the first watched read, so the mark outlasts this minute.
  vi.advanceTimersByTime(60_000)
  expect(needsFreshReply(unread)).toBe(true)
  vi.advanceTimersByTime(2000)
  needsFreshReply(write)
  // Now 4000 ms after the first read: its timer would have ended at 3000, had the second write not
  // cleared it.
  vi.advanceTimersByTime(2000)
  expect(needsFreshReply(unread)).toBe(true)
  vi.advanceTimersByTime(3000)
  expect(needsFreshReply(unread)).toBe(false)
  vi.useRealTimers()
})

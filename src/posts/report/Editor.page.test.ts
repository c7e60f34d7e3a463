/*
 * Mounts the report editor a minute before midnight, comes back a minute after it, and checks the
 * days shown against `draft.period`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { createApp, nextTick, reactive } from 'vue'
import type { Draft } from '../draft.ts'
import Editor from './Editor.vue'
import { emitEvent } from '@/platform/index.ts'

function comeBackAt(moment: string) {
  // The clock moves first, so that whoever hears `appShow` already reads the new time.
  vi.setSystemTime(new Date(moment))
  emitEvent('appShow')
}

// January begun as "thisMonth" must be sent as "lastMonth" once February has come.
test.each([
  ['a month stays the one that was begun', '5', 'thisMonth', '2027-01-01~2027-01-31', 'lastMonth'],
  ['a week begins with the new day', '4', 'thisWeek', '2027-02-01~2027-02-07', 'thisWeek'],
  ['an edited one keeps its own', '5', '', '2026-11-01~2026-11-30', ''],
])('over midnight, the period of a report is what it reads: %s', async (_what, type, period, days, sent) => {
  // Only `Date` is faked; timers keep running.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  comeBackAt('2027-01-31T23:59')
  const draft = reactive({ type, period, edited: { report: { start: '2026-11-01', end: '2026-11-30' } } }) as unknown as Draft
  const place = document.createElement('div')
  createApp(Editor, { draft }).mount(place)
  comeBackAt('2027-02-01T00:01')
  await nextTick()
  expect(place.textContent).toContain(days)
  expect(draft.period).toBe(sent)
})

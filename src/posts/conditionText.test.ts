/*
 * Checks how filters with periods, plain days and lists of choices turn into condition texts. The
 * clock stands still, because periods such as `$TODAY$` depend on the current day.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { conditionText } from './conditionText.ts'
import { type FilterOperator, parseCondition } from '@/core/condition.ts'

// This day is a Monday, so last week runs from the 23rd to the 29th, the day before.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-11-30T12:00:00') }))
afterEach(() => void vi.useRealTimers())

test.each<[string, FilterOperator, string, string]>([
  ['datetime', '=', '$THIS_SEASON$', "f >= '2026-10-01 00:00:00' AND f <= '2026-12-31 23:59:59'"],
  ['datetime', '=', '$LAST_WEEK$', "f >= '2026-11-23 00:00:00' AND f <= '2026-11-29 23:59:59'"],
  ['datetime', '<>', '$TODAY$', "f < '2026-11-30 00:00:00' OR f > '2026-11-30 23:59:59'"],
  ['datetime', '<=', '2026-11-05', "f <= '2026-11-05 23:59:59'"],
  ['date', '=', '2026-11-05', "f = '2026-11-05'"],
  ['picklist', '=', '1,3', "f = '1' OR f = '3'"],
  ['reference', 'ANALYSIS_CURRENT_RECORD', 'a1', "f = 'a1'"],
  ['text', 'cl', "d'or", "f like '%d''or%'"],
])('a %s that is %s %s', (type, operator, value, text) => {
  const filters = [{ fieldName: 'f', type, operator, value }]
  // Each filter is tried at the top and inside a nested OR group, which shows that children are
  // rewritten too.
  for (const group of [{ type: 'AND' as const, filters }, { type: 'AND' as const, filters: [], children: [{ type: 'OR' as const, filters }] }]) {
    // Both sides are parsed first, so only the meaning has to agree, not the spelling.
    expect(parseCondition(conditionText(group))).toEqual(parseCondition(text))
  }
})

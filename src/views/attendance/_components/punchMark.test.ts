/*
 * Checks both edges of punchMark: ten elastic minutes make 09:10 the first late start, and 18:00
 * is no early leave.
 */
import { expect, test } from 'vitest'
import { punchMark } from './punchMark.ts'
import type { PunchView } from '@/services/attendance.ts'

const view = { startWork: '09:00', endWork: '18:00', elasticTime: 10 } as PunchView

test.each([
  [0, '09:09', ''],
  [0, '09:10', '迟到'],
  [1, '17:59', '早退'],
  [1, '18:00', ''],
] as const)('a punch of kind %s at %s is “%s”', (type, time, mark) => {
  expect(punchMark(type, view, time)).toBe(mark)
})

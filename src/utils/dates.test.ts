import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as dates from './dates.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const at = (text: string) => vi.setSystemTime(new Date(text))

test('writes a moment as exactly as its kind says', () => {
  const moment = new Date('2024-02-09T08:05:03')
  const texts = [1, 2, 3, 4, '5', 6, undefined].map(kind => dates.timeFormat(moment, kind))
  expect(texts).toEqual([
    '2024', '2024-02', '2024-02-09', '2024-02-09 08', '2024-02-09 08:05', '2024-02-09 08:05:03', '2024-02-09 08:05',
  ])
  at('2024-02-09T08:05:03')
  expect([dates.timeFormats(2), dates.timeFormats('3'), dates.timeFormats(7)])
    .toEqual(['08:05', '08:05:03', '2024-02-09 08:05:03'])
})

test('knows weeks, from Monday to Sunday', () => {
  at('2025-01-05T23:59:00')
  expect(dates.getWeekStartDates()).toEqual(['2024-12-30', '2025-01-05'])
  expect(dates.getWeekStartDates(-1)).toEqual(['2024-12-23', '2024-12-29'])
  expect([dates.getTime(7), dates.getTime(-6)]).toEqual(['2024-12-29', '2025-01-11'])
  at('2025-01-06T00:00:00')
  expect(dates.getWeekStartDates()).toEqual(['2025-01-06', '2025-01-12'])
})

test('knows months, also from the 31st and across the year', () => {
  at('2025-01-31T12:00:00')
  expect([dates.getLastMonthStartDate(), dates.getLastMonthEndDate()]).toEqual(['2024-12-01', '2024-12-31'])
  expect([dates.getMonthStartDate(), dates.getMonthEndDate()]).toEqual(['2025-01-01', '2025-01-31'])
  expect([dates.addMonth(0), dates.addMonth(1), dates.addMonth1(-1, '2025-01')]).toEqual(['2025-01', '2025-02', '2024-12'])
  expect([dates.mGetDate(2024, 2), dates.mGetDate('2025', '02')]).toEqual([29, 28])
})

test('counts a time of day', () => {
  expect([dates.ChangeStrToMinutes('09:00'), dates.ChangeStrToMinutes('17:45:00')]).toEqual([540, 1065])
})

/*
 * Checks how dates are fitted between two limits, and how those limits shorten the day column.
 */
import { expect, test } from 'vitest'
import { dateColumns, fitParts, highest, readParts, writeParts } from './dateColumns.ts'

const min = readParts('2024-02-10 08')
/**
 * `highest` fills in what the text leaves out, so this limit is the end of 2026-03-31, not its
 * first day.
 */
const max = readParts('2026-03', highest)

test.each([
  ['2024-02-31 12:30', '2024-02-29 12:30'],
  ['2024-01-05 03:00', '2024-02-10 08:00'],
  ['2023-12-31 18:30', '2024-02-10 18:30'],
  ['2026-12-31 23:59', '2026-03-31 23:59'],
  ['2027-01-05 09:05', '2026-03-31 09:05'],
  ['2025-06-15 09:05', '2025-06-15 09:05'],
])('%s between the limits is %s', (wanted, fitted) => {
  expect(writeParts(fitParts(readParts(wanted).slice(0, 5), min, max))).toBe(fitted)
})

test('only the first and the last month are cut short', () => {
  const days = (date: string) => dateColumns(readParts(date).slice(0, 3), min, max)[2]!
  // February 2024 has 29 days and the limit starts at the 10th: 29 - 10 + 1 = 20.
  expect(days('2024-02').length).toBe(20)
  expect(days('2024-03').length).toBe(31)
})

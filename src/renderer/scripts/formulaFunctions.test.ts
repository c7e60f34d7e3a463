/*
 * Checks the formula functions against fixed results, above all at their edges: halves, negative
 * numbers, missing dates, short months and the turn of a year. The calls run while the table is
 * built, so one that throws fails the whole file and not just its row.
 */
import { expect, test } from 'vitest'
import { formulaFunctions as f } from './formulaFunctions.ts'

// Each row holds a title, a result and what is expected. As toBe compares by identity, this suits
// only plain values such as texts and numbers.
test.each([
  ['rounds by digits, away from zero', f.round(1.005, 2), 1.01],
  ['rounds negative amounts alike', f.round(-2.5), -3],
  ['divides by nothing', f.division(5, 0), ''],
  ['keeps the sign of the divisor', f.mod(-1, 3), 2],
  ['counts characters from 1', f.mid('abcdef', 2, 3), 'bcd'],
  ['takes no more than there is', f.right('ab', 5), 'ab'],
  ['replaces a piece by its place', f.replace('2026年', 5, 1, '-'), '2026-'],
  ['writes full-width signs half as wide', f.csb('ＡＢ　１２％'), 'AB 12%'],
  ['ends months within themselves', f.dateadd('m', 1, '2026-01-31'), '2026-02-28'],
  ['goes back over a year', f.dateadd('d', -1, '2026-01-01'), '2025-12-31'],
  ['keeps the time of a moment', f.dateadd('h', 2, '2026-01-01 23:30'), '2026-01-02 01:30:00'],
  ['adds nothing to no date', f.dateadd('d', 7, ''), ''],
  ['counts no days to no date', f.datediff('d', '2026-01-01', ''), ''],
  ['counts days, whatever the hour', f.datediff('d', '2026-01-01 23:00', '2026-01-02 01:00'), 1],
  ['counts months over years', f.datediff('month', '2025-11-30', '2026-02-01'), 3],
  ['begins weeks on Sunday', f.weeknum('2026-01-04'), 2],
  ['knows 1 as Sunday', f.weekday('2026-01-04'), 1],
])('%s', (_, result, expected) => expect(result).toBe(expected))

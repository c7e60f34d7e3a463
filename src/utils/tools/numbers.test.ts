/*
 * Covers reading numbers and dates as people write them, and rounding by decimal digits.
 */
import { expect, test } from 'vitest'
import { plainNumber, rounded } from './numbers.ts'
import { readDate } from '../dates.ts'

// Undefined means that the digits alone do not give the amount, as in "30-40"; an empty text stays
// empty.
test.each([
  ['１２３４.5', '1234.5'], ['−12', '-12'], ['1e5', '100000'], ['2.5E-3', '0.0025'], ['¥1,200.50元', '1200.50'], ['12件', '12'], ['-', undefined],
  ['1.', '1.'], ['', ''], ['1.5万', '15000'], ['5-', undefined], ['3千', undefined], ['30-40', undefined], ['约30%', undefined], ['没有', undefined],
])('"%s" is the number %s', (text, number) => expect(plainNumber(text)).toBe(number))

// Adding 0 turns -0 into 0, which `toBe` tells apart: -0.001 is rounded to -0.
test.each([[1.005, 1.01], [1.13 * 5.5, 6.22], [-2.675, -2.68], [0.3 - 0.1, 0.2], [-0.001, 0]])(
  '%s is rounded to %s', (value, result) => expect(rounded(value, 2) + 0).toBe(result),
)

// The precision counts the parts kept: 3 ends at the day, 5 at the minutes.
test.each([
  ['2027年1月5日', 3, '2027-01-05'], ['2027/1/5 8:30', 5, '2027-01-05 08:30'], ['2027-01-05 08:30:00', 3, '2027-01-05'], ['2027-01', 2, '2027-01'],
  ['2027-02-30', 3, undefined], ['明天', 3, undefined], ['5/1/2027', 3, undefined],
])('"%s" with the precision %s is the date %s', (text, length, date) => expect(readDate(text, length)).toBe(date))

/*
 * Covers cleaning typed numbers, writing amounts and drawing passwords.
 */
import { expect, test } from 'vitest'
import { $disNumber, $symbol, disNumber, randomPassword, symbols } from './texts.ts'

// Of several points only the piece after the last counts here, whereas `disNumber` joins all the
// pieces after the first.
test.each([
  [1234567.891, '1,234,567.891'],
  [-123456, '-123,456'],
  [123, '123'],
  ['1000.2.30', '1,000.30'],
  ['', ''],
])('groups the digits of %s', (value, text) => expect(symbols(value)).toBe(text))

test.each([['-1.25.3元', '1.253'], ['12', '12'], ['abc', '']])(
  'cleans the typed number %s', (text, number) => expect(disNumber(text)).toBe(number),
)

test.each([['1.2.3', '1.23'], ['12-', '-12'], ['-12-3', '-123'], ['12ab', '12']])(
  'keeps the sign of the typed amount %s', (text, number) => expect($disNumber(text)).toBe(number),
)

// The sum 0.3 - 0.1 - 0.2 is a tiny negative number in exponent form, and must not show as
// "-0.00".
test.each([[1000000.5, '1,000,000.50'], ['-1234', '-1,234.00'], [0, '0.00'], ['1,000.00', '1,000.00'], ['-12,345,678.9', '-12,345,678.90'], ['没有', ''], [0.3 - 0.1 - 0.2, '0.00'], ['', ''], [null, '']])(
  'writes the amount %s', (amount, text) => expect($symbol(amount)).toBe(text),
)

// Fifty passwords of six characters make the 300 of the pattern.
test('draws passwords without the characters that look alike', () => {
  expect(Array.from({ length: 50 }, randomPassword).join('')).toMatch(/^[A-NP-Za-km-np-z2-9]{300}$/)
})

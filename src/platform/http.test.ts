/*
 * Covers which numbers `readJson` turns into texts, and inputs that would make a careless pattern
 * slow.
 */
import { expect, test } from 'vitest'
import { readJson } from './http.ts'

test('long numbers keep their digits, and what only looks like one stays', () => {
  // The 16 digits of 9007199254740993 make it a text, the 13 of 1767225600000 do not; a point or
  // an exponent keeps a number.
  expect(readJson('{"card":6222020200112230123,"ids":[ 9007199254740993,2],"rate":0.1234567890123456,"far":-1234567890123456e3,"debt":-9007199254740993,"at":1767225600000,"text":"\\"a\\",1234567890123456789"}')).toEqual({
    card: '6222020200112230123', ids: ['9007199254740993', 2], rate: 0.1234567890123456, far: -1234567890123456e3, debt: '-9007199254740993', at: 1767225600000, text: '"a",1234567890123456789',
  })
})

test('what breaks off, is no JSON or has very long texts is read at once', () => {
  const card = '{"card":6222020200112230123,"text":"'
  const cut = `${card}${'a'.repeat(100)}`
  const long = 'a"'.repeat(2_500_000)
  for (const text of [cut, `<p>${cut}`, `${card}${'\\"'.repeat(100_000)}`]) expect(readJson(text)).toBe(text)
  // Each quote in `long` arrives escaped, so it is passed as a pair and does not end the text.
  expect(readJson(`{"card":6222020200112230123,"text":${JSON.stringify(long)}}`)).toEqual({ card: '6222020200112230123', text: long })
})

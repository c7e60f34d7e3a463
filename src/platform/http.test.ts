import { expect, test } from 'vitest'
import { readJson } from './http.ts'

test('long numbers keep their digits, and what only looks like one stays', () => {
  expect(readJson('{"card":6222020200112230123,"ids":[ 9007199254740993,2],"rate":0.1234567890123456,"at":1767225600000,"text":"\\"a\\",1234567890123456789"}')).toEqual({
    card: '6222020200112230123', ids: ['9007199254740993', 2], rate: 0.1234567890123456, at: 1767225600000, text: '"a",1234567890123456789',
  })
})

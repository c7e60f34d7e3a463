import { expect, test } from 'vitest'
import { sizeText } from './sizeText.ts'

test.each([
  [1023, '1023B'],
  [1536, '1.5KB'],
  [1024 ** 2 - 1, '1023.99KB'],
  [2.5 * 1024 ** 2, '2.5M'],
])('%i bytes read as %s', (bytes, text) => expect(sizeText(bytes)).toBe(text))

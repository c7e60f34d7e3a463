import { expect, test } from 'vitest'
import { fieldType } from './fieldType.ts'

test.each([
  ['money', '1234567.891', '1,234,567.891'],
  ['money', '0', ''],
  ['location', '杭州市$$120.1,30.2', '杭州市'],
  ['text', '甲', undefined],
  ['unknown', '甲', undefined],
])('a %s value %s reads "%s"', (type, value, text) => expect(fieldType(type).read?.(value)).toBe(text))

test.each([
  ['a.png|b.png', ['a.png', 'b.png']],
  ['[]', []],
  ['', []],
])('the pictures in "%s" are %j', (value, pictures) => expect(fieldType('picture').pictures!(value)).toEqual(pictures))

import { expect, test } from 'vitest'
import { breakText } from './breakText.ts'

test.each([
  ['', ['']],
  ['浙江省杭州', ['浙江省杭州']],
  // The sign that opens a line takes none of its room.
  ['浙江省杭州市西湖区文三路', ['浙江省杭州', '市西湖区文三', '路']],
  ['浙江省杭州市西湖区文三路四百九十八号天苑大厦', ['浙江省杭州', '市西湖区文三', '路四百...']],
])('breaks %s', (text, lines) => expect(breakText(text, 50, () => 10)).toEqual(lines))

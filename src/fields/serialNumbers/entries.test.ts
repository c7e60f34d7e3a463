/*
 * Checks the rules for serial numbers: how ranges and codes become numbers, which lists are
 * refused, when a number counts as repeated, how the server's list is read, and how the changes of
 * two people are joined.
 */
import { expect, test } from 'vitest'
import { entryOf, joinEntries, mistakeIn, namedIn, namesIn, namesInCode, repeatedIn, type SerialEntry } from './entries.ts'

// Later numbers are padded to the length of the first, so "001" is followed by "002". The number
// with 17 digits is beyond what a Number counts exactly and would come out wrong without BigInt.
test.each([
  [{ prefix: 'A', start: '5', step: '5', count: '3' }, ['A5', 'A10', 'A15']],
  [{ prefix: '', start: '001', step: '1', count: '3' }, ['001', '002', '003']],
  [{ prefix: '', start: '90071992547409930', step: '1', count: '2' }, ['90071992547409930', '90071992547409931']],
  [{ prefix: 'A', start: '1', step: '0', count: '3' }, '添加的递增率必须大于等于1'],
  [{ prefix: 'A', start: '1', step: '1', count: '' }, '添加的个数须大于等于1'],
])('the range %j has %j', (range, names) => expect(namesIn(range)).toEqual(names))

test('a code may hold several numbers', () => expect(namesInCode('A1，A2 ; A3')).toEqual(['A1', 'A2', 'A3']))

test.each([
  [[], '请添加序列号'],
  [['A', ''], '序列号不允许为空'],
  [['A', 'B', 'A'], '序列号不允许重复'],
  [['A', 'B'], undefined],
])('the numbers %j: %s', (names, mistake) => expect(mistakeIn(names.map(name => entryOf(name)))).toBe(mistake))

// B may stand under products 1 and 2, but its second line under product 1 is found. The line
// without any data counts as empty.
test('a number may stand in one line of its product only', () => {
  const line = (productId: string, ...names: string[]) => ({ productId, serialData: JSON.stringify(names.map(name => entryOf(name))) })
  expect(repeatedIn([line('1', 'A', 'B'), line('2', 'B'), {}])).toBeUndefined()
  expect(repeatedIn([line('1', 'A', 'B'), line('2', 'B'), line('1', 'B')])).toBe('B')
})

// "A, 1" is one name although it holds a comma, and "AA-11" must not count as "A-1", which it
// merely contains.
test.each([
  ['[A-1, B/2]', ['A-1', 'B/2']],
  ['[A, 1]', ['A, 1']],
  ['[AA-11]', []],
])('of the numbers, %s lists %j', (list, found) =>
  expect(namedIn(list, ['A-1', 'B/2', 'A, 1', '中文 3'])).toEqual(found))

// The three texts are the state before, mine and the stored one. Mine remarks A, drops B and adds
// D; the stored one drops C and adds E.
test('of the numbers of two people, what each added, removed and remarked counts', () => {
  const [a, b, c, d, e] = [...'ABCDE'].map(name => entryOf(name)) as [SerialEntry, SerialEntry, SerialEntry, SerialEntry, SerialEntry]
  const texts = [[a, b, c], [{ ...a, remark: '拆封' }, c, d], [a, b, e]].map(entries => JSON.stringify(entries))
  expect(joinEntries(...texts).map(({ serialName, remark }) => serialName + remark)).toEqual(['A拆封', 'E', 'D'])
})

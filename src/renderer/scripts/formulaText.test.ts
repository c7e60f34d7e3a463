/*
 * Checks how formulas are read: which field names they contain, and what program they become once
 * values are given. Names are expected once each, in the order in which they first appear, without
 * functions, methods or quoted text.
 */
import { expect, test } from 'vitest'
import { namesIn, programOf } from './formulaText.ts'

test.each([
  ['c__shuliang*c__danjia*(100-c__youhui)/100', ['c__shuliang', 'c__danjia', 'c__youhui']],
  ['iif(a > 1, b, c)', ['a', 'b', 'c']],
  ['a+b*max (c,2) + a', ['a', 'b', 'c']],
  [`iif({city} == "Bad a", 'it\\'s b', price.toFixed(2))`, ['city', 'price']],
  ['= {c__kehu}', ['c__kehu']],
])('%s reads %j', (formula, names) => expect(namesIn(formula)).toEqual(names))

test('fields that are bound to nothing are read by their label and number', () => {
  // One name is the beginning of the other, so matching the shorter one first would leave a stray
  // 3 behind.
  const [count, price] = ['件数number-12', '件数number-123']
  const formula = `iif(${price} > 1, {${count}}*${price}-12, "${count}")`
  expect(namesIn(formula, [count, price])).toEqual([price, count])
  expect(programOf(formula, { [count]: 3, [price]: 5 })).toBe(`(($1,$0) => (iif($0 > 1, $1*$0-12, "${count}")\n))(...[3,5])`)
})

test.each([
  ['iif(a = 1, "x = y", a<>2)', 'iif(a == 1, "x = y", a!=2)'],
  ['a >= 1 && a == 2 || a != 3', 'a >= 1 && a == 2 || a != 3'],
])('%s compares as %s', (formula, expected) => expect(programOf(formula, {})).toContain(expected))

test('Values are no code', () => {
  // The quote in the value must stay inside a JSON string, passed as an argument. The formula ends
  // in a line comment, which must not swallow the closing brackets either.
  const program = programOf('=name + 1 // note', { name: `'); steal('` })
  expect(program).toContain(String.raw`["'); steal('"]`)
})

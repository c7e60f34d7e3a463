/*
 * Covers the texts in which the server sends conditions, formulas and layout cells.
 */
import { expect, test } from 'vitest'
import { assignEmptyValues, regGetField, removeNullConditions, replaceSpecialChar } from './serverTexts.ts'

// A term goes together with the AND after it. In the second case the null term is the last, and
// the AND before it is cut off separately.
test.each([
  ["Account.c__a = 'null' AND Account.c__b = '1'", "Account.c__b = '1'"],
  ["Account.c__b = '1' AND &Account.c__a='NULL'", "Account.c__b = '1'"],
  ["Account.c__a = 'null' AND Account.c__b = 'null'", ''],
  ["Account.c__a = 'nullable'", "Account.c__a = 'nullable'"],
])('drops the null terms of %s', (text, rest) => expect(removeNullConditions(text)).toBe(rest))

test.each([
  ['={c__danjia}*{c__shuliang}', ['c__danjia', 'c__shuliang']],
  ['={c__chanpinId.c__danjia}', ['c__danjia']],
  ['c__kehuId.c__dengji + c__jine.toFixed(2)', ['c__dengji', 'c__jine']],
  ['1 + 1', []],
  [undefined, []],
])('finds the fields of %s', (formula, fields) => expect(regGetField(formula)).toEqual(fields))

// `waiting` can stand in several places because the group passes through JSON, which makes a
// separate object of each.
test('gives the current record to the conditions that wait for it, also inside others', () => {
  const waiting = { operator: 'ANALYSIS_CURRENT_RECORD', value: '' }
  const filters = [waiting, { ...waiting, value: 'kept' }, { operator: '=', value: '', children: [waiting] }]
  const group = { type: 'AND', filters, children: [{ type: 'OR', filters: [waiting] }] }
  expect(JSON.parse(assignEmptyValues(JSON.stringify(group), 'a1'))).toMatchObject({
    filters: [{ value: 'a1' }, { value: 'kept' }, { value: '', children: [{ value: 'a1' }] }],
    children: [{ filters: [{ value: 'a1' }] }],
  })
})

// The inner quote is escaped twice and must keep one level: a bare quote there would end the JSON
// string after A.
test('reads the escaped JSON of a layout cell, each character once', () => {
  expect(replaceSpecialChar('[{&quot;no&quot;:&quot;A&amp;quot;1&quot;}]')).toBe('[{"no":"A&quot;1"}]')
})

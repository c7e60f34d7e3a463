/*
 * Exercises the helpers for checks, texts, server formats, map positions, dashboard modules and
 * taps side by side. The tables call functions whose result depends on their arguments alone.
 * `processData` and `repeat` are tested by what they leave behind instead: the one changes the
 * boards it is given, the other keeps a flag in its module.
 */
import { expect, it, vi } from 'vitest'
import { isMailBoxAvailable, isPhoneAvailable } from './checks.ts'
import { type DashboardModule, processData } from './dashboard.ts'
import { bgps_gps, getDistance, gps_bgps } from './places.ts'
import { assignEmptyValues, regGetField, removeNullConditions, replaceSpecialChar } from './serverTexts.ts'
import { repeat } from './timing.ts'
import { $disNumber, $symbol, disNumber, randomPassword, symbols } from './texts.ts'

// One matching pattern is enough. Stars count as digits after the first three, and a mobile number
// needs 3 to 9 in second place, which 12800000001 lacks.
it.each([
  ['', true],
  ['13800000001', true],
  ['138********', true],
  ['13800000001,13900000002', true],
  ['1380000000113900000002', true],
  ['12800000001', false],
  ['0571-88880001', true],
  ['400-8000001 转 2', true],
  ['转 05718888001', true],
  ['8888', false],
])('takes "%s" for a phone number: %s', (text, accepted) => expect(isPhoneAvailable(text)).toBe(accepted))

// The name must begin with a letter or digit, and the domain needs a dot or hyphen before a last
// piece of two to five characters.
it.each([
  ['lin.yue@example.com', true],
  ['lin@mail.example.com.cn', true],
  ['.lin@example.com', false],
  ['lin@example', false],
  ['lin yue@example.com', false],
])('takes "%s" for a mail address: %s', (text, accepted) => expect(isMailBoxAvailable(text)).toBe(accepted))

// Groups are counted from the end of the whole part, so 1234567 becomes 1,234,567 while .891 stays
// as it is.
it.each([
  [1234567.891, '1,234,567.891'],
  [-123456, '-123,456'],
  [123, '123'],
  ['1000.2.30', '1,000.30'],
  ['', ''],
])('groups the digits of %s', (value, text) => expect(symbols(value)).toBe(text))

it.each([['-1.25.3元', '1.253'], ['12', '12'], ['abc', '']])(
  'cleans the typed number %s', (text, number) => expect(disNumber(text)).toBe(number),
)

// Where the minus stands does not matter: "12-" becomes "-12", and a second minus is dropped with
// the other characters.
it.each([['1.2.3', '1.23'], ['12-', '-12'], ['-12-3', '-123'], ['12ab', '12']])(
  'keeps the sign of the typed amount %s', (text, number) => expect($disNumber(text)).toBe(number),
)

// Zero is an amount and is written out; an empty text and null are none, although `amountIn` reads
// both as 0.
it.each([[1000000.5, '1,000,000.50'], ['-1234', '-1,234.00'], [0, '0.00'], ['', ''], [null, '']])(
  'writes the amount %s', (amount, text) => expect($symbol(amount)).toBe(text),
)

// 'nullable' stays because the closing quote has to follow null directly; capitals make no
// difference.
it.each([
  ["Account.c__a = 'null' AND Account.c__b = '1'", "Account.c__b = '1'"],
  ["Account.c__b = '1' AND &Account.c__a='NULL'", "Account.c__b = '1'"],
  ["Account.c__a = 'null' AND Account.c__b = 'null'", ''],
  ["Account.c__a = 'nullable'", "Account.c__a = 'nullable'"],
])('drops the null terms of %s', (text, rest) => expect(removeNullConditions(text)).toBe(rest))

// A formula that starts with "=" is read by its braces, any other by the `c__` names in it.
// `toFixed` is no field, as no `c__` follows the point.
it.each([
  ['={c__danjia}*{c__shuliang}', ['c__danjia', 'c__shuliang']],
  ['={c__chanpinId.c__danjia}', ['c__danjia']],
  ['c__kehuId.c__dengji + c__jine.toFixed(2)', ['c__dengji', 'c__jine']],
  ['1 + 1', []],
  [undefined, []],
])('finds the fields of %s', (formula, fields) => expect(regGetField(formula)).toEqual(fields))

// A value that is already there is not overwritten. The "=" condition stays empty itself, but the
// conditions inside it are still visited.
it('gives the current record to the conditions that wait for it, also inside others', () => {
  const waiting = { operator: 'ANALYSIS_CURRENT_RECORD', value: '' }
  const group = { type: 'AND', filters: [waiting, { ...waiting, value: 'kept' }, { operator: '=', value: '', children: [waiting] }] }
  const { filters } = JSON.parse(assignEmptyValues(JSON.stringify(group), 'a1'))
  expect(filters).toMatchObject([{ value: 'a1' }, { value: 'kept' }, { value: '', children: [{ value: 'a1' }] }])
})

it('reads the escaped JSON of a layout cell, each character once', () => {
  expect(replaceSpecialChar('[{&quot;no&quot;:&quot;A&amp;quot;1&quot;}]')).toBe('[{"no":"A&quot;1"}]')
})

// Both functions take the longitude first. The way there is compared to within 0.0005 degrees, the
// way back to within 0.000005.
it('converts positions between the two map systems and back', () => {
  const there = gps_bgps(120.1551, 30.2741)
  expect(there.lng).toBeCloseTo(120.1616, 3)
  expect(there.lat).toBeCloseTo(30.28, 3)
  const back = bgps_gps(there.lng, there.lat)
  expect(back.lng).toBeCloseTo(120.1551, 5)
  expect(back.lat).toBeCloseTo(30.2741, 5)
  expect(getDistance(30.2741, 120.1551, 31.2304, 121.4737)).toMatch(/^16\d\.\d千米$/)
})

// The order of the modules matters, as only neighbours are joined. A number's `cid` becomes its
// `portalId`, while a chart's comes from `analysisId`.
it('shapes the dashboard: pairs of numbers share a card, charts get their class', () => {
  const number = (cid: string): DashboardModule => ({ type: 'NUMBER', cid, name: `数${cid}` })
  const boards = { index: [number('1'), number('2'), number('3'), { type: 'CHART', chartType: 'PIE', name: '图', analysisId: '9' }] }
  processData(boards)
  expect(boards.index).toMatchObject([
    { type: 'number', name: '数1,数2', list: [{ portalId: '1' }, { portalId: '2' }] },
    { type: 'number', list: [{ portalName: '数3', portalId: '3' }], image: expect.stringContaining('sys.png') },
    { type: 'chart', class_type: 'ring', list: { portalName: '图', portalId: '9' } },
  ])
})

// Of the three calls with `run`, the first falls into the pause of the failed tap, the second
// comes after it and runs, and the third is dropped again.
it('drops taps until the pause has passed, also after a failure', () => {
  vi.useFakeTimers()
  const run = vi.fn()
  expect(() => repeat(() => { throw new Error('failed') })).toThrow()
  repeat(run)
  vi.advanceTimersByTime(1500)
  repeat(run)
  repeat(run)
  expect(run).toHaveBeenCalledTimes(1)
  vi.useRealTimers()
})

// A forbidden character would turn up only by chance, hence many draws instead of one.
it('draws passwords without the characters that look alike', () => {
  expect(Array.from({ length: 50 }, randomPassword).join('')).toMatch(/^[A-NP-Za-km-np-z2-9]{300}$/)
})

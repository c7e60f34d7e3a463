/*
 * Judges filters against a handful of held values, singly and in a chain, and then asks which
 * rules are in force at all.
 */
import { expect, test } from 'vitest'
import { holds, isInForce, type Rule } from './conditions.ts'

/**
 * 9 and 10 are told apart by size only as numbers: compared as texts, '9' would come after '10'.
 */
const held: Record<string, string> = { way: '1', amount: '9', limit: '10', day: '2026-03-01', tags: '样品,报价单', empty: '' }

const filter = (componentid: string, opera: string, values: (string | number)[], splicetype = 'AND', valuetype = 'custom') =>
  ({ id: '', componentid, opera, values, splicetype, valuetype })

// The last row is read from left to right: (true OR false) AND false is false. If AND were bound
// first, true OR (false AND false) would be true.
test.each([
  ['any of several values', [filter('way', '=', ['2', '1'])], true],
  ['none of several values', [filter('way', '<>', ['2', '1'])], false],
  ['numbers by their size', [filter('amount', '<', ['10'])], true],
  ['days by their order', [filter('day', '>=', ['2026-02-28'])], true],
  ['an empty field is less than nothing', [filter('empty', '<', ['10'])], false],
  ['an empty field is what is asked for', [filter('empty', '=', [''])], true],
  ['another field', [filter('amount', '>', ['limit'], 'AND', 'component')], false],
  ['a part of a text', [filter('tags', 'cl', ['报价单'])], true],
  ['an element that is missing', [filter('gone', '<>', ['1'])], false],
  ['one after the other', [filter('way', '=', ['1']), filter('way', '=', ['2'], 'OR'), filter('amount', '=', ['0'])], false],
])('%s', (_, filters, expected) => expect(holds(filters, gid => held[gid])).toBe(expected))

test('A rule with a word that nobody knows does nothing', () => {
  const rule = { id: '', name: '', use: true, filters: [filter('way', '=', ['1'])], actions: [{ type: 'show', values: [] }] } as unknown as Rule
  expect(isInForce(rule)).toBe(true)
  expect(isInForce({ ...rule, use: false })).toBe(false)
  expect(isInForce({ ...rule, filters: [filter('way', 'like', ['1'])] })).toBe(false)
  // One unknown action stops the whole rule, even beside a known one.
  expect(isInForce({ ...rule, actions: [...rule.actions, { ...rule.actions[0]!, type: 'explode' }] })).toBe(false)
})

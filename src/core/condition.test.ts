/*
 * Checks the parser of filter conditions against its two writers. A table pairs texts with the
 * trees they stand for; each text is parsed, and its tree is written and parsed again. Further
 * tests fix the exact text written, the reading of an order, and the inputs that must be refused.
 */
import { expect, test } from 'vitest'
import { type FilterCondition, type FilterGroup, parseCondition, writeCondition, writeLookUp } from './condition.ts'

const is = (fieldName: string, operator: FilterCondition['operator'], value: string): FilterCondition =>
  ({ fieldName, operator, value })
const group = (type: 'AND' | 'OR', filters: FilterCondition[], children: FilterGroup[] = []): FilterGroup =>
  ({ type, filters, children })
/**
 * A group without filters or children restricts nothing; an empty text and `(1=1)` both come down
 * to it. Joined by "and", `(1=1)` simply drops out; joined by "or", it makes the whole condition
 * this one.
 */
const everything = group('AND', [])

const cases: [text: string, condition: FilterGroup][] = [
  ['', everything],
  ['(1=1)', everything],
  ['(finished = 1)', group('AND', [is('finished', '=', '1')])],
  ['finished=-1', group('AND', [is('finished', '=', '-1')])],
  ["(1=1) and (finished=0) and (approverId='u1')", group('AND', [is('finished', '=', '0'), is('approverId', '=', 'u1')])],
  ['(systemTypeCode{not in (3,4,5,6)})', group('AND', [is('systemTypeCode', 'not in', '3,4,5,6')])],
  [
    "(createdOn<'2025-03-09 23:59') and (createdOn>'2025-03-03 00:00')",
    group('AND', [is('createdOn', '<', '2025-03-09 23:59'), is('createdOn', '>', '2025-03-03 00:00')]),
  ],
  [
    " (finished = 1) and ((&accountId like '%科技%') or (content like '%科技%'))",
    group('AND', [is('finished', '=', '1')], [
      group('OR', [is('&accountId', 'cl', '科技'), is('content', 'cl', '科技')]),
    ]),
  ],
  ['a = 1 OR b = 2 AND c = 3', group('OR', [is('a', '=', '1')], [group('AND', [is('b', '=', '2'), is('c', '=', '3')])])],
  ["a = '1' or (1=1)", everything],
  ["subjectId = 'x1',Account.level >= '2'", group('AND', [is('subjectId', '=', 'x1'), is('Account.level', '>=', '2')])],
  ["name = 'O''Neil, (1=1) or ''x'''", group('AND', [is('name', '=', "O'Neil, (1=1) or 'x'")])],
]

test.each(cases)('reads and writes %s', (text, condition) => {
  expect(parseCondition(text)).toEqual({ condition })
  // Trees are compared, not texts, since writing does not keep the spelling: `a = 1` comes back as
  // `a = '1'`.
  expect(parseCondition(writeCondition(condition))).toEqual({ condition })
})

test('writes one comparison as it is, and of several each in brackets', () => {
  const [one, other] = [is('a', '=', '1'), is('&b', 'cl', '2')]
  // Groups that hold a single comparison dissolve, however deeply they are nested.
  expect(writeCondition(group('AND', [], [group('OR', [one])]))).toBe("a = '1'")
  expect(writeCondition(group('OR', [one, other]))).toBe("(a = '1') or (&b like '%2%')")
})

test('writes what look-ups are asked without brackets', () => {
  const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(name => is(name, '=', '1'))
  const condition = group('AND', [a!], [group('OR', [b!], [group('AND', [c!, d!])])])
  // The comma joins like "and" but binds more loosely than "or", which is why no brackets are
  // needed: a, and either b or both c and d.
  expect(writeLookUp(condition)).toBe("a = '1',b = '1' or c = '1' and d = '1'")
  expect(parseCondition(writeLookUp(condition))).toEqual({ condition })
})

test('reads the order', () => {
  expect(parseCondition("(id='7') order by createdOn desc"))
    .toEqual({ condition: group('AND', [is('id', '=', '7')]), orderBy: { fieldName: 'createdOn', ascending: false } })
  // Without a direction the order is ascending, and the order may stand without a condition.
  expect(parseCondition('order by userName').orderBy).toEqual({ fieldName: 'userName', ascending: true })
})

// Among these are an unquoted word as a value, a pattern with "%" at one end only, and two
// comparisons with nothing between them.
test.each(["a = 'x", 'a = b', 'a =', '(a = 1', 'a = 1)', "a like 'x%'", 'a ~ 1', 'a = 1 b = 2', 'a = 1; drop'])(
  'refuses %s',
  text => expect(() => parseCondition(text)).toThrow(SyntaxError),
)

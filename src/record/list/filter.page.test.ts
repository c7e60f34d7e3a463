/*
 * Checks how the choices of a filter become conditions and labels, and how totals become lines of
 * text. Each row of the table holds a field type, one choice, the expected pairs of operator and
 * value, and the expected labels as key and value. The functions are called directly, so no filter
 * is created and nothing is loaded.
 */
import { expect, test } from 'vitest'
import { applyChoices } from './filter.ts'
import { totalsLines } from './rows.ts'
import type { FilterChoice } from '@/fields/filters.ts'
import type { SearchField } from '@/services/universal/lists.ts'

/**
 * The values are 1, 2 and 3, which tells them from the labels: A and C become `1,3` for a
 * picklist, but `A` and `C` for a multiple choice.
 */
const list = ['A', 'B', 'C'].map((label, index) => ({ label, value: String(index + 1) }))
const field = (type: string, name = 'f'): SearchField => ({ name, label: '字段', type, list })

// From 10.9 to 10.1 would run backwards as decimals. An `int` accepts it, as both lie in the whole
// number 10, and the conditions keep the decimals as typed.
test.each<[string, string, FilterChoice, [string, string][], string[]]>([
  ['options of a single choice', 'picklist', { options: ['A', 'C'] }, [['=', '1,3']], ['字段 A,C']],
  ['options of a multiple choice', 'multi', { options: ['A', 'C'] }, [['cl', 'A'], ['cl', 'C']], ['字段 A,C']],
  ['typed text', 'text', { text: ' 科技 ' }, [['cl', '科技']], ['字段 科技']],
  ['a text in a list of references', 'referencelist', { text: '王' }, [['cl', '王']], ['字段 王']],
  ['an address of any kind', 'email', { text: 'chen@' }, [['cl', 'chen@']], ['字段 chen@']],
  ['a day', 'date', { text: '上月' }, [['=', '$LAST_MONTH$']], ['字段 上月']],
  ['a number with decimals', 'percent', { to: '12.5' }, [['<=', '12.5']], ['字段截至值 12.5']],
  ['a phone number', 'phone', { text: '138' }, [['=', '138']], ['字段 138']],
  ['a picked record', 'reference', { text: '王芳', id: '027-1' }, [['=', '027-1']], ['字段 王芳']],
  ['a period', 'datetime', { text: '本周' }, [['=', '$THIS_WEEK$']], ['字段 本周']],
  ['an end date', 'datetime', { text: '自定义', to: '2024-05-01' }, [['<=', '2024-05-01']], ['字段 自定义']],
  ['the start of a range', 'money', { from: '5' }, [['>=', '5']], ['字段起始值 5']],
  ['a range that starts and ends in one whole number', 'int', { from: '10.9', to: '10.1' },
    [['>=', '10.9'], ['<=', '10.1']], ['字段起始值 10.9', '字段截至值 10.1']],
  ['a range as people write it', 'money', { from: '1,000', to: '１２００' }, [['>=', '1000'], ['<=', '1200']], ['字段起始值 1000', '字段截至值 1200']],
  ['nothing', 'text', {}, [], []],
])('%s', (_, type, choice, conditions, labels) => {
  const applied = applyChoices([field(type)], { f: choice })
  // A refusal is a plain string: throwing it shows the reason in the failed test, and narrows the
  // type for the lines below.
  if (typeof applied === 'string') throw new Error(applied)
  expect(applied.conditions.map(({ operator, value }) => [operator, value])).toEqual(conditions)
  expect(applied.labels.map(({ key, value }) => `${key} ${value}`)).toEqual(labels)
})

test('a range that ends before it starts, or has no days, is refused', () => {
  const choices = { f: { from: '100', to: '50' }, day: { text: '自定义' } }
  expect(applyChoices([field('money')], choices)).toBe('截至值要小于起始值')
  // The money range stands first and is refused too, yet the period's reason is the one returned.
  expect(applyChoices([field('money'), field('datetime', 'day')], choices)).toBe('字段值不能为空')
})

test('the count leads the totals', () => {
  // The count is given last and still comes first. A sum without a value reads 0, whereas a count
  // without one gives no line.
  expect(totalsLines([{ 金额: '1,200' }, { 回款: undefined }, { totalCount: '35' }])).toEqual(['共35笔记录', '金额:1,200', '回款:0'])
  expect(totalsLines([{ totalCount: undefined }])).toEqual([])
  expect(totalsLines(undefined)).toEqual([])
})

/*
 * Checks how the choices on the filter screen turn into conditions for the server and labels for
 * the user, when they are refused, and how a screen is reset. Fields are built with blankFields
 * itself, so each case states only what differs from a blank field.
 */
import { expect, test } from 'vitest'
import { applyFields, blankFields, type ScreenField } from './filterScreen.ts'

/**
 * The choice is spread after blanking; the other way round, its typed values and chosen options
 * would be cleared.
 */
const field = (type: string, choice: Partial<ScreenField> = {}): ScreenField =>
  ({ ...blankFields([{ name: 'f', label: '字段', type }])[0]!, ...choice })

/**
 * A and C are chosen, B is not. A `list` joins their values into one condition, '1,3', while
 * `options` give one condition for each label.
 */
const options = ['A', 'B', 'C'].map((label, index) => ({ label, value: String(index + 1), choose: label !== 'B' }))

// Ranges are compared by their whole numbers: 10.9 and 10.1 both count as 10, so the range is
// accepted, and the conditions carry the text as typed.
test.each<[string, ScreenField, [string, string][], string[]]>([
  ['options of a single choice', field('picklist', { list: options }), [['=', '1,3']], ['字段 A,C']],
  ['options of a multiple choice', field('multi', { options }), [['cl', 'A'], ['cl', 'C']], ['字段 A,C']],
  ['typed text', field('text', { g_value: '科技' }), [['cl', '科技']], ['字段 科技']],
  ['a text in a list of references', field('referencelist', { g_value: '王' }), [['cl', '王']], ['字段 王']],
  ['a phone number', field('phone', { g_value: '138' }), [['=', '138']], ['字段 138']],
  ['a picked record', field('reference', { g_value: '王芳', valueFile: '027-1' }), [['=', '027-1']], ['字段 王芳']],
  ['a period', field('datetime', { g_value: '本周' }), [['=', '$THIS_WEEK$']], ['字段 本周']],
  ['an end date', field('datetime', { g_value: '自定义', jz_value: '2024-05-01' }), [['<=', '2024-05-01']], ['字段 自定义']],
  ['the start of a range', field('money', { qs_value: '5' }), [['>=', '5']], ['字段起始值 5']],
  ['a range that starts and ends in one whole number', field('int', { qs_value: '10.9', jz_value: '10.1' }),
    [['>=', '10.9'], ['<=', '10.1']], ['字段起始值 10.9', '字段截至值 10.1']],
  ['nothing', field('text'), [], []],
])('%s', (_, choice, conditions, labels) => {
  const applied = applyFields([choice])
  if ('refusal' in applied) throw new Error(applied.refusal)
  // Only operator and value are compared; the filterType that date conditions also carry is not
  // checked here.
  expect(applied.conditions.map(({ operator, value }) => [operator, value])).toEqual(conditions)
  expect(applied.labels.map(({ key, value }) => `${key} ${value}`)).toEqual(labels)
})

test('a range that ends before it starts, or has no dates, is refused', () => {
  const money = field('money', { qs_value: '100', jz_value: '50' })
  const date = field('datetime', { g_value: '自定义', label: '创建时间' })
  expect(applyFields([money])).toEqual({ refusal: '截至值要小于起始值' })
  // The money field comes first, yet the refusal of the date wins.
  expect(applyFields([money, date])).toEqual({ refusal: '创建时间值不能为空' })
})

test('blank fields keep their options and forget every choice; the area is never asked for', () => {
  // The helper blanks its field under the name 'f' and renames it afterwards; named 'area'
  // earlier, it would already be filtered out there.
  const fields = [field('picklist', { list: options, g_value: 'x' }), field('area', { name: 'area' })]
  expect(blankFields(fields)).toEqual([field('picklist', { list: options.map(option => ({ ...option, choose: false })) })])
})

import { expect, test } from 'vitest'
import { date, datetime, define, money, multi, picklist, reference, text } from './model.ts'
import { criteriaTest, filterTest } from './query.ts'
import { stored, type Values } from './values.ts'
import type { FilterCondition, FilterGroup } from '../../src/core/condition.ts'

const entity = define({
  name: 'Example',
  label: '示例',
  code: '999',
  id: 'id',
  nameField: 'name',
  columns: 'name',
  search: 'name',
  form: {
    基本信息: [
      text('name', '名称'),
      money('price', '价格'),
      picklist('level', '级别', ['高', '中', '低']),
      multi('tags', '标签', ['新', '热', '促']),
      date('day', '日期'),
      datetime('time', '时间'),
      reference('owner', '负责人', 'User'),
    ],
  },
})

const find = (name: string) => entity.fields.get(name)!

const today = stored(new Date(), 3)
const rows: Values[] = [
  { id: 'a', name: 'Alpha 科技', price: '1000.00', level: '1', tags: '新,热', day: today, time: `${today} 23:59` },
  { id: 'b', name: 'beta', price: '200.00', level: '2', tags: '热', day: '2020-01-31', time: '2020-01-31 08:00' },
  { id: 'c', name: '', price: '', level: '', tags: '', day: '', time: '', owner: '027-100100001' },
]

test.each<[string, FilterCondition['operator'], string, string]>([
  ['name', 'cl', 'ALPHA', 'a'],
  ['name', '=', 'beta', 'b'],
  ['name', '<>', 'beta', 'ac'],
  ['name', '=', '$NULL$', 'c'],
  ['name', '=', '$NOT_NULL$', 'ab'],
  ['price', '>=', '1000', 'a'],
  ['price', '<=', '1000', 'ab'],
  ['price', '=', '200', 'b'],
  ['level', '=', '1,2', 'ab'],
  ['level', '<>', '1', 'bc'],
  ['tags', 'cl', '热', 'ab'],
  ['tags', '=', '新', 'a'],
  ['day', '=', '$TODAY$', 'a'],
  ['day', '=', '$THIS_SEASON$', 'a'],
  ['day', '=', '$YESTERDAY$', ''],
  ['time', '<=', '2020-01-31', 'b'],
  ['time', '>=', today, 'a'],
  ['owner', '=', '027-100100001', 'c'],
  ['owner', 'cl', '陈思', 'c'],
])('%s %s %s finds "%s"', (fieldName, operator, value, found) => {
  const passes = filterTest({ type: 'AND', filters: [{ fieldName, operator, value }] }, '1001', find)
  expect(rows.filter(passes).map(({ id }) => id).join('')).toBe(found)
})

test('groups combine their conditions and children', () => {
  const cheap: FilterCondition = { fieldName: 'price', operator: '<=', value: '500' }
  const hot: FilterCondition = { fieldName: 'tags', operator: 'cl', value: '热' }
  const unnamed: FilterCondition = { fieldName: 'name', operator: '=', value: '$NULL$' }
  const group: FilterGroup = { type: 'OR', filters: [unnamed], children: [{ type: 'AND', filters: [cheap, hot] }] }
  expect(rows.filter(filterTest(group, '1001', find)).map(({ id }) => id)).toEqual(['b', 'c'])
})

test('what is empty in a group may be null', () => {
  const group = { type: null, filters: null, children: [{ filters: [{ fieldName: 'level', operator: '=' as const, value: '1' }], children: null }] }
  expect(rows.filter(filterTest(group as object, '1001', find)).map(({ id }) => id)).toEqual(['a'])
})

test.each([
  ["(price > 200) and (&owner = '陈思远')", ''],
  ["&owner like '%思远%' or price < 1000", 'bc'],
  ['level {not in (1,2)}', 'c'],
  ["time <= '2020-01-31'", ''],
  ["time >= '2020-01-31 00:00:00' and day <= '2020-01-31 23:59:59'", 'b'],
])('the text %s finds "%s"', (text, found) => {
  expect(rows.filter(criteriaTest(text, '1001', find)).map(({ id }) => id).join('')).toBe(found)
})

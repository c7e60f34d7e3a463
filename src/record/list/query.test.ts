/*
 * Checks how a list query is put together and which category a list opens with. The first test
 * holds the order of the conditions and that the category survives unchanged. The table runs
 * `categoryStrip` and `chosenCategory` in a row, as the second picks an index in the strip that
 * the first builds, and marks that index with a star.
 */
import { expect, test } from 'vitest'
import { categoryStrip, type Choice, chosenCategory } from './categories.ts'
import { listCondition } from './query.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'

const condition = (fieldName: string): FilterCondition => ({ fieldName, operator: '=', value: '1' })
const group = (name: string): FilterGroup => ({ type: 'AND', filters: [condition(name)], children: [] })

test('a query narrows the chosen category without changing it', () => {
  const category = group('b')
  const query = listCondition({ entity: 'Account', category, chosen: [condition('chosen')], within: [condition('class')] })
  expect(query.group).toEqual(category)
  // `owningHighSea` was not passed in: it is the built-in condition of `Account`, and stands
  // between the chosen conditions and those of the caller.
  expect(query.extra.map(({ fieldName }) => fieldName)).toEqual(['chosen', 'owningHighSea', 'class'])
  // Compared with a new group, because `category` itself would carry any change made to it.
  expect(category).toEqual(group('b'))
})

const isDefault = true
/**
 * The length of the strip when the choice was made: everything, "0" and "1". The row that keeps
 * the choice still has three entries, while the last row has four and loses it.
 */
const among = 3

test.each<[string, string, object[], Choice | undefined, string[]]>([
  ['opens with the default', 'Contact', [{ isDefault }, {}], undefined, ['全部', '0*', '1']],
  ['opens with everything where there is no default', 'Contact', [{}], undefined, ['全部*', '0']],
  ['opens with the customers of this week', 'Account', [{ isDefault }], undefined, ['全部', '本周客户*', '0']],
  ['opens with the users who still work here', 'User', [], undefined, ['全部', '在职*', '停用']],
  ['opens with all of a customer pool', 'AccountPool', [], undefined, ['全部*', '未申领', '已申领']],
  ['keeps the choice', 'Contact', [{ isDefault }, {}], { name: '1', among }, ['全部', '0', '1*']],
  ['ends the choice when categories come or go', 'Contact', [{ isDefault }, {}, {}], { name: '1', among }, ['全部*', '0', '1', '2']],
])('a list %s', (_, entity, entries, choice, expected) => {
  // An entry is named by its index, and spread last, so that a row of the table states just what
  // matters to it.
  const served = entries.map((entry, index) => ({ filterName: String(index), filter: group('x'), ...entry }))
  const strip = categoryStrip(entity, served, entity === 'Account')
  const chosen = chosenCategory(strip, choice)
  expect(strip.map(({ filterName }, index) => filterName + (index === chosen ? '*' : ''))).toEqual(expected)
})

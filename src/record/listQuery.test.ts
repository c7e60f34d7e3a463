/*
 * Checks the condition and the sort of a list query, and the strip of categories a list opens with
 * or keeps on a refresh. The categories carry their own `choose` flag, which `listCondition` reads
 * to find the filter that applies. `names` turns a strip into short texts with a star at the
 * chosen entry, so that order and choice are compared at once.
 */
import { expect, test } from 'vitest'
import { type Category, firstCategories, nextCategories } from './categories.ts'
import { listCondition, listSort } from './listQuery.ts'
import type { FilterCondition } from '@/core/condition.ts'

const condition = (fieldName: string): FilterCondition => ({ fieldName, operator: '=', value: '1' })

/**
 * `more` comes last and may override the defaults, as `choose` does for the category that is to be
 * chosen.
 */
const served = (filterName: string, more: Partial<Category> = {}): Category =>
  ({ filterName, choose: false, filter: { type: 'AND', filters: [condition(filterName)], children: [] }, ...more })

const names = (categories: Category[]) => categories.map(({ filterName, choose }) => filterName + (choose ? '*' : ''))

test('a query narrows the chosen category without changing it', () => {
  const categories = [served('a'), served('b', { choose: true })]
  // A deep copy, since a shallow one would share the nested filters and change along with them.
  const before = structuredClone(categories)
  // Has both filters and children, because they end up in different places: the children in the
  // group, the filters at the end of `extra`.
  const classFieldName = { filters: [condition('class')], children: [{ type: 'OR' as const, filters: [condition('child')], children: [] }] }
  const { group, extra } = listCondition({ entity: 'Account', categories, screenFilters: [condition('screen')], classFieldName })
  // The filter is that of "b", the chosen category; the children are the caller's, which replace
  // the category's own.
  expect(group).toEqual({ type: 'AND', filters: [condition('b')], children: classFieldName.children })
  expect(extra.map(({ fieldName }) => fieldName)).toEqual(['screen', 'owningHighSea', 'class'])
  expect(categories).toEqual(before)
})

// In turn: no column and no order of the entity's own, no column but such an order, a column that
// descends, and a column without a direction. The last keeps its field and gives the empty string,
// not false.
test.each([
  ['Account', '', { field: '', ascending: '' }],
  ['e__szmx', '', { field: 'c__OperateTime', ascending: '' }],
  ['e__szmx', 'false', { field: 'amount', ascending: false }],
  ['Account', 'none', { field: 'amount', ascending: '' }],
] as const)('%s sorted "%s"', (entity, ascending, sort) => {
  // An empty `ascending` makes the whole column the empty string, which is how `listSort` is told
  // that none was chosen.
  const column = ascending && { sortField: 'amount', showName: '金额', choose: true, ascending }
  expect(listSort(entity, column)).toEqual(sort)
})

test.each([
  ['the server\'s default is chosen', { entity: 'Contact' }, [served('A', { isDefault: true }), served('B')], ['全部', 'A*', 'B']],
  ['without a default, everything', { entity: 'Contact' }, [served('A')], ['全部*', 'A']],
  ['the customers of this week', { entity: 'Account', is_type: true }, [served('A', { isDefault: true })], ['全部', '本周客户*', 'A']],
  ['users who still work here', { entity: 'User' }, [], ['全部', '在职*', '停用']],
  ['customer pools', { entity: 'AccountPool' }, [], ['全部*', '未申领', '已申领']],
])('a list opens with %s', (_, opening, entries, strip) => {
  expect(names(firstCategories(entries, opening))).toEqual(strip)
})

test('a refresh keeps the choice while the categories stay the same', () => {
  const opening = { entity: 'Contact' }
  const present = firstCategories([served('A'), served('B', { isDefault: true })], opening)
  // The new entries no longer name a default, so the star on B can only come from `present`.
  expect(names(nextCategories([served('A'), served('B')], opening, present))).toEqual(['全部', 'A', 'B*'])
  // With C the strip has changed, so the choice of B ends and the list falls back to its opening
  // rule: no default, hence everything.
  expect(names(nextCategories([served('A'), served('B'), served('C')], opening, present))).toEqual(['全部*', 'A', 'B', 'C'])
})

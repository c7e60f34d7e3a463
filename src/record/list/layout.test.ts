/*
 * Checks which fields of a card share a line, and in what order a list offers its fields for
 * sorting.
 */
import { expect, test } from 'vitest'
import { cardFields, sortableFields } from './layout.ts'

const cells = (...names: string[]) => ({ cells: names.map(name => ({ name, label: name, type: 'text' })) })

test('a field that stands alone in its layout row takes the whole line of the card', () => {
  const areas = [{ rows: [cells('name'), cells('amount', 'level')] }, { rows: [cells('city')] }]
  expect(cardFields(areas).map(({ name, isHalf }) => [name, isHalf]))
    .toEqual([['name', false], ['amount', true], ['level', true], ['city', false]])
})

// In the first case `modifiedOn` is missing and goes before the list's own `createdOn`. In the
// second nothing is added, but `createdOn` still moves ahead of `name`.
test.each([
  [['name', 'createdOn', 'amount'], true, ['modifiedOn', 'createdOn', 'name', 'amount']],
  [['name', 'createdOn', 'amount'], false, ['createdOn', 'name', 'amount']],
  [['name', 'modifiedOn'], true, ['createdOn', 'modifiedOn', 'name']],
  [['name'], true, ['modifiedOn', 'createdOn', 'name']],
])('%j can be sorted by (dates added: %j) %j', (names, hasDates, sorted) => {
  expect(sortableFields(names.map(name => ({ name, label: name })), hasDates).map(({ name }) => name)).toEqual(sorted)
})

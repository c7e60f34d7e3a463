/*
 * Checks how records become card rows, table rows, totals and sort choices. Most cases build their
 * fields with `cell`, run one function of rows.ts and compare plain values, so no page is drawn.
 * The edit case takes the output of `cardRow` as its input, because edits work on finished cells
 * and not on the record.
 */
import { expect, test } from 'vitest'
import { cardAreas, cardRow, cardRowId, editedCard, sortColumns, tableRow, totalsLines } from './rows.ts'

const cell = (name: string, type = 'text') => ({ name, label: `${name}?`, type })
const context = { entity: 'Account', imgBucketDomain: 'https://pictures/' }

test('a field that stands alone in its layout row takes the whole line', () => {
  const [area] = cardAreas([{ id: 'a', rows: [{ cells: [cell('name')] }, { cells: [cell('amount'), cell('level')] }] }])
  expect(area).toMatchObject({ id: 'a' })
  expect(area!.rows.map(({ name, g_showModel }) => [name, g_showModel])).toEqual([['name', 'line'], ['amount', 'view'], ['level', 'view']])
})

// Empty input ends as an empty text for money, pictures and places alike, and a money value of 0
// counts as empty too. A place keeps what stands before `$$`, so its coordinates are dropped.
test.each([
  ['money', '1234567.891', '1,234,567.891'],
  ['money', 0, ''],
  ['money', undefined, ''],
  ['picture', 'a.png|b.png', ['https://pictures/a.png', 'https://pictures/b.png']],
  ['picture', '[]', ''],
  ['location', '杭州市$$120.1,30.2', '杭州市'],
  ['location', null, ''],
  ['text', '甲', '甲'],
])('a %s value %j is shown as %j', (type, value, shown) => {
  const [first] = cardRow({ id: '1', field: value }, [{ ...cell('field', type), g_showModel: 'line' }], context)
  expect(first!.value).toEqual(shown)
})

// The same hidden record gives no cells as a department but two as an account: its one field and
// the closing id cell. The flag counts for that one entity alone.
test('a card closes with its record id, and a hidden department has no card', () => {
  const cells = [{ ...cell('name'), g_showModel: 'line' as const }]
  expect(cardRowId(cardRow({ id: '7', name: '甲' }, cells, context))).toBe('7')
  const hidden = { id: '8', name: '乙', c__shifouyincang: '是' }
  expect(cardRow(hidden, cells, { ...context, entity: 'BusinessUnit' })).toEqual([])
  expect(cardRow(hidden, cells, context)).toHaveLength(2)
})

test('a table row keeps its columns and carries the id in front', () => {
  const columns = [{ fieldName: 'name', fieldLabel: '名称' }, { fieldName: 'gone', fieldLabel: '没有' }]
  expect(tableRow({ id: '7', name: '甲' }, columns)).toEqual([
    { fieldName: 'name', fieldLabel: '名称', g_fieldValue: '甲', id: '7' },
    { fieldName: 'gone', fieldLabel: '没有', g_fieldValue: '' },
  ])
})

// `name` is in neither level of the saved values and stays 甲, while `phone` is there as an empty
// text and is cleared. `amount` comes from `entityData` and is formatted again, 1200 to 1,200. The
// closing cell has no `name`, so a saved `id` of 9 cannot replace the 7.
test('an edited row takes every saved value, also an emptied one, and keeps the rest', () => {
  const row = cardRow({ id: '7', name: '甲', phone: '138', amount: '5' }, ['name', 'phone', 'amount']
    .map(name => ({ ...cell(name, name === 'amount' ? 'money' : 'text'), g_showModel: 'view' })), context)
  const edited = editedCard(row, { phone: '', id: '9', entityData: { amount: '1200' } }, '')
  expect(edited.map(({ value }) => value)).toEqual(['甲', '', '1,200', '7'])
})

test('the count leads the totals', () => {
  expect(totalsLines([{ 金额: '1,200' }, { totalCount: 35 }])).toEqual(['共35笔记录', '金额:1,200'])
  expect(totalsLines(undefined)).toEqual([])
})

// Dates already in the layout come out in reverse of their layout order, and an added one goes
// before them. With `addDates`, name and modifiedOn thus give createdOn, modifiedOn, name.
test.each([
  [['name', 'createdOn', 'amount'], true, ['modifiedOn', 'createdOn', 'name', 'amount']],
  [['name', 'createdOn', 'amount'], false, ['createdOn', 'name', 'amount']],
  [['name', 'modifiedOn'], true, ['createdOn', 'modifiedOn', 'name']],
  [['name'], true, ['modifiedOn', 'createdOn', 'name']],
])('%j can be sorted by (dates added: %j) %j', (fields, addDates, sorted) => {
  expect(sortColumns(fields.map(name => cell(name)), addDates).map(({ sortField }) => sortField)).toEqual(sorted)
})

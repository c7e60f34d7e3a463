/*
 * Checks what `recordContent` and `showField` together make of a layout and stored values. Single
 * fields go through `shown`, which lays out one cell named `f`. The tests on empty fields and on
 * lines build their own layout and data.
 */
import { expect, test } from 'vitest'
import { recordContent } from './recordContent.ts'
import { showField } from '@/fields/fieldType.ts'
import type { LayoutCell } from '@/services/universal/entities.ts'
import type { EntityField } from '@/services/universal/records.ts'

/**
 * Can be read, and says nothing about `canUpdate`. `more` comes last and can replace each of these
 * properties, the name included.
 */
const cell = (type: string, more: Partial<LayoutCell> = {}): LayoutCell =>
  ({ name: 'f', label: '字段', type, entity: 'e__x', readable: true, ...more })

/**
 * Tied to the cell by `fieldName`. No option has the value 9, on which the case of a deleted entry
 * relies.
 */
const pickList = [{ fieldName: 'f', options: [{ value: '1', lable: '重点', color: '#f00' }, { value: '2', lable: '普通' }] }]

/** What a page shows of one stored field. */
function shown(type: string, field: Partial<EntityField>, more?: Partial<LayoutCell>) {
  const areas = [{ id: 'a', title: '甲', isSpread: 'false' as const, rows: [{ cells: [cell(type, more)] }] }]
  const data = { entityMessage: [{ fieldName: 'f', ...field }], nameField: '', idFieldName: '' }
  // With `false`, a field without a value is left out. `control` is then undefined, and `shown`
  // passes that on.
  const [control] = recordContent({ layoutId: '', areas, pickList, multi: [] }, data, false).sections[0]!.controls
  return control && showField(control)
}

// The option's present label wins over the stored one: value 1 shows 重点, not 旧名. For 9 there is no
// option, so the stored label stays, without a color. A `0` counts as a value and is shown, unlike
// an empty text.
test.each<[string, Partial<EntityField>, object | undefined]>([
  ['text', { label: '甲', fieldValue: 'a' }, { text: '甲' }],
  ['text', { label: '', fieldValue: '' }, undefined],
  ['money', { label: '', fieldValue: '1234.567' }, { text: '1,234.567' }],
  ['money', { fieldValue: '0' }, { text: '0' }],
  ['percent', { fieldValue: '12.5' }, { text: '12.5%' }],
  ['picklist', { label: '旧名', fieldValue: '1' }, { tags: [{ label: '重点', color: '#f00' }] }],
  ['picklist', { label: '已删除', fieldValue: '9' }, { tags: [{ label: '已删除', color: undefined }] }],
  ['multi', { label: 'a,c' }, { tags: [{ label: 'a' }, { label: 'c' }] }],
  ['referencelist', { fieldValues: [{ label: '王芳', fieldValue: '1' }, { label: '李雷', fieldValue: '2' }] }, { text: '王芳,李雷' }],
  ['location', { fieldValue: '杭州市$$120.1,30.2' }, { text: '杭州市' }],
  ['picture', { label: 'https://x/a.png||https://x/b.png' }, { pictures: ['https://x/a.png', 'https://x/b.png'] }],
  ['attachment', { label: 'a.pdf|||b.pdf', attFileSizes: '10|||20' }, { files: [{ address: 'a.pdf', path: 'a.pdf', size: '10' }, { address: 'b.pdf', path: 'b.pdf', size: '20' }] }],
  ['docComponent', { label: '好', approve_OA: { docComponentId: '1', content: '好', tags: '急' } },
    { text: '好', pictures: [], files: [], tags: [{ label: '急' }] }],
])('a stored %s %j shows %j', (type, field, value) => expect(shown(type, field)).toEqual(value))

test('fields of every type can stand on the page without a value', () => {
  const types = ['text', 'money', 'percent', 'picklist', 'multi', 'reference', 'referencelist', 'location', 'picture', 'attachment', 'docComponent', 'barcode']
  const areas = [{ id: 'a', title: '甲', isSpread: 'false' as const, rows: types.map(type => ({ cells: [cell(type, { name: type })] })) }]
  // No field has an entry here, so each control has to do without one. The `true` below keeps them
  // on the page.
  const data = { entityMessage: [], nameField: '', idFieldName: '' }
  const { controls } = recordContent({ layoutId: '', areas, pickList: [], multi: [] }, data, true).sections[0]!
  // The expected list has one entry for each type, so this also fails if a field is missing.
  expect(controls.map(control => showField(control).text || '')).toEqual(types.map(() => ''))
})

test('a field that the user may neither read nor change is left out', () => {
  expect(shown('text', { label: '甲' }, { readable: false })).toBeUndefined()
  expect(shown('text', { label: '甲' }, { readable: false, canUpdate: true })).toBeDefined()
})

// `a` has a value only in the first line and `b` only in the second, yet both belong to the fields
// of all cards. `c` is empty in both lines and drops out.
test('cards of lines have the fields that any of them has', () => {
  const rows = [{ cells: [cell('text', { name: 'a' }), cell('percent', { name: 'b' })] }, { cells: [cell('text', { name: 'c' })] }]
  // The first entry carries the id of the line, from which the record gets its `id`.
  const line = (id: string, values: Record<string, string>): EntityField[] =>
    [{ fieldName: 'id', fieldValue: id, entityId: id }, ...Object.entries(values).map(([fieldName, fieldValue]) => ({ fieldName, fieldValue }))]
  const { fields, records } = recordContent({
    layoutId: '', areas: [], pickList: [], multi: [],
    hasDetail: {
      detailEntityName: 'e__xmx', detailEntityLabel: '明细', detailPickList: [], detailMulti: [], detailInfoAreas: [],
      detailLayout: [{ id: 'a', title: '', isSpread: 'false', rows }],
    },
  }, {
    entityMessage: [], nameField: '', idFieldName: '',
    detail: { detailMessages: [line('1', { a: '甲', b: '', c: '' }), line('2', { a: '', b: '5', c: '' })] },
  }, false).lines
  expect(fields.map(({ name }) => name)).toEqual(['a', 'b'])
  // A record holds the text as shown, under the name of the field: the stored `5` of a percent
  // field reads `5%`.
  expect(records.map(({ id, a, b }) => [id, a, b])).toEqual([['1', '甲', ''], ['2', '', '5%']])
})

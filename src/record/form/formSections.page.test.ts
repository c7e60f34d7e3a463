import { expect, test } from 'vitest'
import { user } from '../families/user.ts'
import { formSections } from './formSections.ts'
import type { FormPurpose } from './openForm.ts'
import type { FieldValue, FormControl } from '@/fields/control.ts'
import { enterText, sentText } from '@/fields/fieldType.ts'
import type { LayoutCell } from '@/services/universal/entities.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { timeFormat } from '@/utils/dates.ts'

const cell = (type: string, more: Partial<LayoutCell> = {}): LayoutCell =>
  ({ name: 'f', label: '字段', type, entity: 'e__x', readable: true, canCreate: true, canUpdate: true, ...more })

const { accessTo } = user.form

/** A form with one field. */
function controlOf(
  type: string, purpose: FormPurpose, more?: Partial<LayoutCell>, field?: Partial<EntityField>, isSent?: () => boolean,
): FormControl | undefined {
  const areas = [{ id: 'a', title: '甲', isSpread: 'false' as const, rows: [{ cells: [cell(type, more)] }] }]
  const pickList = [{ fieldName: 'f', options: [{ value: '1', lable: '重点' }, { value: '2', lable: '普通', isDefault: 'Y' }] }]
  const multi = type === 'multi' ? [{ fieldName: 'f', options: 'a,b,c', defaultValue: 'b' }] : []
  return formSections({ areas, pickList, multi }, purpose, field && [{ fieldName: 'f', ...field }], { isSent, accessTo })[0]!.controls[0]
}

const today = timeFormat(Date.now(), 3)
const file = { address: 'blob:1/x.png', path: 'new.png' }
const documentOf = (content: string, pictures: string, files: string, tags = '') =>
  JSON.stringify({ docComponentId: '7', content, tags, pictures: { g_fieldValue: pictures }, files: { g_fieldValue: files } })

// What a new record starts with; what is sent of a stored field that nobody touched; a change, and what is sent then, in a
// record and in a detail line.
test.each<[type: string, cell: Partial<LayoutCell>, started: string, stored: Partial<EntityField>, kept: string,
  change: FieldValue | string, sent: string, inLine?: string]>([
  ['text', { defaultValue: '甲' }, '甲', { label: '乙', fieldValue: '乙' }, '乙', ' a,b ', ' a,b ', 'a,b'],
  ['unknown', {}, '', { label: '乙', fieldValue: 'y' }, 'y', '丙', '丙'],
  ['int', {}, '', { fieldValue: '0' }, '0', '12', '12'],
  ['decimal', {}, '', { fieldValue: 12.5 as unknown as string }, '12.5', { g_fieldValue: 7 as unknown as string }, '7'],
  ['money', {}, '', { fieldValue: '1234.567' }, '1234.567', '0.1', '0.1'],
  ['percent', {}, '', { label: '12.5%', fieldValue: '12.5' }, '12.5', '29', '29', '29'],
  ['percent', {}, '', { fieldValue: '1' }, '1', '33.335', '33.335', '33.34'],
  ['percent', {}, '', { fieldValue: '1' }, '1', 'NaN', '', ''],
  ['picklist', {}, '2', { label: '旧名', fieldValue: '1' }, '1', '普通', '2'],
  ['picklist', { defaultValue: '1' }, '1', { label: '已删除', fieldValue: '9' }, '9', '没有', '9'],
  ['multi', {}, 'b', { label: 'a,c', fieldValue: 'a,c' }, 'a,c', 'c,x,b', 'b,c'],
  ['reference', { defaultValue: 'k1', defaultValueLabel: '云帆' }, 'k1', { label: '海川', fieldValue: 'k2' }, 'k2', '远山@@k3', 'k3'],
  ['conferenceReference', {}, '', { label: '年会', fieldValue: 'h1' }, 'h1', 'h2', 'h2'],
  ['referencelist', {}, '', { fieldValues: [{ label: '王芳', fieldValue: '1' }, { label: '李雷', fieldValue: '2' }] }, '1,2',
    { g_value: '李雷', g_fieldValue: '2' }, '2'],
  ['applyUser', { defaultValue: 'u1', defaultValueLabel: '王芳' }, 'u1', { label: '李雷', fieldValue: 'u2' }, 'u2',
    { g_value: '韩梅', g_fieldValue: 'u3' }, 'u3', '韩梅'],
  ['date', { length: 3, defaultValue: '2020-01-01' }, today, { label: '2026-03-01', fieldValue: '2026-03-01' }, '2026-03-01', '', '2026-03-01'],
  ['datetime', { length: 3, defaultValue: '$NOW$' }, today, { fieldValue: '2026-03-01' }, '2026-03-01', '2026-04-01', '2026-04-01'],
  ['location', {}, '', { fieldValue: '杭州,西湖$$120.1,30.2' }, '杭州,西湖$$120.1,30.2', '杭州', '杭州$$120.1,30.2'],
  ['picture', {}, '', { label: 'https://x/a.png||https://x/b.png', fieldValue: 'a.png||b.png' }, 'a.png|b.png', { g_value: [file] }, 'new.png'],
  ['attachment', {}, '', { fieldValue: 'a.pdf|||b.pdf' }, 'a.pdf|||b.pdf', { g_value: [file] }, 'new.png'],
  ['barcode', {}, '', { label: '690', fieldValue: '690' }, '690', {}, '690'],
  ['docComponent', {}, documentOf('', '', '').replace('7', ''),
    { follow_OA: { docComponentId: '7', content: '好', tags: '急', pictures: { label: 'x/a.png', fieldValue: ['a.png'] } } },
    documentOf('好', 'a.png', '', '急'), '很好', documentOf('很好', 'a.png', '', '急')],
])('a %s %j starts with "%s"; stored %j, it keeps "%s" and takes %j as "%s"', (type, more, started, stored, kept, change, sent, inLine = sent) => {
  expect(sentText(controlOf(type, 'new', more)!)).toBe(started)
  const control = controlOf(type, 'edit', more, stored)!
  expect(sentText(control)).toBe(kept)
  Object.assign(control, typeof change === 'string' ? enterText(control, change) : change)
  expect([sentText(control), sentText(control, true)]).toEqual([sent, inLine])
})

test.each<[rights: Partial<LayoutCell>, purpose: FormPurpose, expected: string]>([
  [{ canCreate: false }, 'new', 'reads'],
  [{ canCreate: false }, 'edit', 'writes'],
  [{ canUpdate: false }, 'copy', 'writes'],
  [{ readable: false }, 'edit', 'writes'],
  [{ readable: false, canUpdate: false }, 'edit', 'nothing'],
  [{ compute: true }, 'edit', 'reads'],
  [{ compute: true, onlyWebExpression: true }, 'edit', 'writes'],
  [{ autoLocation: true }, 'new', 'reads'],
  [{ name: 'email' }, 'new', 'writes'],
  [{ name: 'email' }, 'edit', 'reads'],
  [{ name: 'password', req: true }, 'new', 'reads'],
])('with %j, who opens a form for "%s" %s', (rights, purpose, expected) => {
  const control = controlOf('text', purpose, rights)
  expect(control ? control.access ? 'reads' : 'writes' : 'nothing').toBe(expected)
})

test('a copy starts with the values of the record, but not with what belongs to that one alone', () => {
  const stored = { label: '690', fieldValue: '690' }
  expect(['text', 'barcode', 'autonumber'].map(type => sentText(controlOf(type, 'copy', {}, stored)!))).toEqual(['690', '', ''])
  const locked = [false, true].map(isSent => controlOf('text', 'copy', { canCreate: false }, stored, () => isSent)!)
  expect(locked.map(control => sentText(control))).toEqual(['', '690'])
})

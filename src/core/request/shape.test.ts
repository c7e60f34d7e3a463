import { expect, test } from 'vitest'
import { either, fill, lacking, named, needed, optional } from './shape.ts'

const layout = { areas: needed<object[]>([{ rows: [] }]), multi: [], title: '' }
const relations = either<object>([{ result: [] }], { cascade: [{ result: [] }] })

test.each([
  ['nothing, where a list is promised', null, [], []],
  ['rows without their lists, or none at all', [{ id: '1' }, null], [{ rows: [] }], [{ id: '1', rows: [] }]],
  ['no empty fields', { areas: [{ id: '1' }], more: 1 }, layout, { areas: [{ id: '1', rows: [] }], multi: [], title: '', more: 1 }],
  ['a null in place of a list', { areas: [], multi: null }, layout, { areas: [], multi: [], title: '' }],
  ['all but what was asked for', { multi: [], title: 'A' }, layout, lacking],
  ['nothing, where something is needed', null, layout, lacking],
  ['a null in place of what may be missing', { document: null, label: null }, { document: optional({ files: [] }) }, {}],
  ['a part of what may be missing', { document: { id: '1' } }, { document: optional({ files: [] }) }, { document: { id: '1', files: [] } }],
  ['records by name', { a: { id: '1' } }, named({ rows: [] }), { a: { id: '1', rows: [] } }],
  ['a list', [{ id: '1' }], relations, [{ id: '1', result: [] }]],
  ['a record around that list', { cascade: [{}] }, relations, { cascade: [{ result: [] }] }],
])('a server that sends %s', (_what, sent, shape, filled) => {
  expect(fill(sent, shape)).toEqual(filled)
})

import { expect, test } from 'vitest'
import { fill, needed } from './shape.ts'

const layout = { areas: needed([{ rows: [] }]), multi: [], title: '' }

test.each([
  ['nothing, where a list is promised', null, [], []],
  ['rows without their lists', [{ id: '1' }], [{ rows: [] }], [{ id: '1', rows: [] }]],
  ['no empty fields', { areas: [{ id: '1' }], more: 1 }, layout, { areas: [{ id: '1', rows: [] }], multi: [], title: '', more: 1 }],
  ['a null in place of a list', { areas: [], multi: null }, layout, { areas: [], multi: [], title: '' }],
  ['all but what was asked for', { multi: [], title: 'A' }, layout, undefined],
  ['nothing, where something is needed', null, layout, undefined],
])('a server that sends %s', (_what, sent, shape, filled) => {
  expect(fill(sent, shape)).toEqual(filled)
})

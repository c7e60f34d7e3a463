/*
 * Checks `fill` with a table of replies, shapes and expected results. The first half is about what
 * is missing: defaults take its place, optional parts stay away, and a missing needed part turns
 * the whole result into `lacking`. The second half is about values of another type than promised,
 * which are converted where they can be and otherwise count as not sent.
 */
import { expect, test } from 'vitest'
import { either, fill, lacking, named, needed, optional } from './shape.ts'

/**
 * Without `areas` the whole record is `lacking`, while `multi` and `title` are filled in.
 */
const layout = { areas: needed<object[]>([{ rows: [] }]), multi: [], title: '' }
const relations = either<{ result: string[] }[] | { cascade: { result: string[] }[] }>([{ result: [] }], { cascade: [{ result: [] }] })

/**
 * Months count from zero, so 2 is March. The value has 13 digits, which is what `fill` takes for a
 * time in milliseconds.
 */
const at = new Date(2026, 2, 9, 8, 5).getTime()
const moment = '2026-03-09 08:05:00'

// A text that is no number falls back to the example: 'big' becomes 7, while '0' stays a real 0
// and does not become 5. For times the name decides: `createdOn` turns into a moment, `barcode`
// with the same digits into a plain text, and `validityTime` stays a number because its shape
// promises one. In a row with a `fieldName`, that name is tested instead of the key `fieldValue`.
test.each([
  ['nothing, where a list is promised', null, [], []],
  ['rows without their lists, or none at all', [{ id: '1' }, null], [{ rows: [] }], [{ id: '1', rows: [] }]],
  ['no empty fields', { areas: [{ id: '1' }], more: 'a' }, layout, { areas: [{ id: '1', rows: [] }], multi: [], title: '', more: 'a' }],
  ['a null in place of a list', { areas: [], multi: null }, layout, { areas: [], multi: [], title: '' }],
  ['all but what was asked for', { multi: [], title: 'A' }, layout, lacking],
  ['nothing, where something is needed', null, layout, lacking],
  ['a null in place of what may be missing', { document: null, label: null }, { document: optional({ files: [] }) }, {}],
  ['a part of what may be missing', { document: { id: '1' } }, { document: optional({ files: [] }) }, { document: { id: '1', files: [] } }],
  ['records by name', { a: { id: '1' } }, named({ rows: [] }), { a: { id: '1', rows: [] } }],
  ['a list', [{ id: '1' }], relations, [{ id: '1', result: [] }]],
  ['a record around that list', { cascade: [{}] }, relations, { cascade: [{ result: [] }] }],

  ['flags as texts and numbers', { a: 'false', b: '0', c: 0, d: 'true', e: 1 }, named(false), { a: false, b: false, c: false, d: true, e: true }],
  ['an empty text in place of a flag', { isRepeat: '' }, { isRepeat: true }, { isRepeat: true }],
  ['numbers as texts', { type: '2', num: '0', size: 'big' }, { type: 1, num: 5, size: 7 }, { type: 2, num: 0, size: 7 }],
  ['texts as numbers and flags', { id: 27, isSpread: false, sum: 0 }, {}, { id: '27', isSpread: 'false', sum: '0' }],
  ['ids as numbers, in rows and alone', [{ id: 1 }, 2], [], [{ id: '1' }, '2']],
  ['a record in place of a text', { label: {}, value: ['a'] }, { label: '', value: optional('') }, { label: '' }],
  ['an empty text in place of a state', { state: '', before: 0 }, { state: optional(1), before: optional(1) }, { before: 0 }],
  ['an empty text in place of a record', '', optional({ state: needed(0) }), undefined],
  ['an empty record, too', { document: {} }, { document: optional({ files: [] }) }, {}],
  ['a record without what makes it one', { id: '1' }, optional({ state: needed(0) }), undefined],
  ['times as milliseconds', { createdOn: at, endTime: String(at), voteDeadline: '2026-03-09', validityTime: at, barcode: at },
    { createdOn: '', validityTime: 0 },
    { createdOn: moment, endTime: moment, voteDeadline: '2026-03-09', validityTime: at, barcode: String(at) }],
  ['the same in a field of a record', [{ fieldName: 'createdOn', fieldValue: at }, { fieldName: 'barcode', fieldValue: at }], [],
    [{ fieldName: 'createdOn', fieldValue: moment }, { fieldName: 'barcode', fieldValue: String(at) }]],
])('a server that sends %s', (_what, sent, shape, filled) => {
  // `toEqual` ignores keys that hold undefined, so `{}` also matches a record whose nulls became
  // undefined. `fill` changes `sent` in place, so a record should not be shared between cases;
  // shapes are only read and may be.
  expect(fill(sent, shape)).toEqual(filled)
})

/*
 * Takes a complete draft for each type of application, spoils some fields and compares what
 * `draftMistake` says; `undefined` means that the draft is accepted.
 */
import { expect, test } from 'vitest'
import { draftMistake } from '../saveDraft.ts'
import { blankDraft } from '../startDraft.ts'

test.each([
  ['2', { hours: '' }, '共计工时不能为空'],
  ['3', { hours: ' ' }, '共计工时不能为空'],
  ['3', { hours: '0', city: '', amount: '' }, undefined],
  ['4', { city: '' }, '出差地点不能为空'],
  ['4', { endTime: '' }, '起止时间不能为空'],
  ['5', { time: '', hours: '', amount: '' }, undefined],
  ['6', { amount: '' }, '预计金额不能为空'],
  ['7', { person: undefined }, '审批人不能为空'],
])('an application of the type %s with %o is refused with "%s"', (type, lacking, refusal) => {
  const draft = blankDraft('Approval', type, '申请')
  const person = { id: '027-1', name: '陈思远' }
  // `lacking` comes last, so that its fields replace the filled ones.
  Object.assign(draft, { text: '家中有事', time: '2026-12-31 09:00', endTime: '2026-12-31 18:00', hours: '8', city: '宁波', amount: '300', person }, lacking)
  expect(draftMistake(draft)).toBe(refusal)
})

/*
 * Pins down the exact buttons and their order for posts, applications and tasks by joining what
 * `buttonsOf` returns into one string. The table grants all four rights, so only the item's kind,
 * state and people decide; the last test grants none.
 */
import { expect, test } from 'vitest'
import type { Item } from './item.ts'
import { buttonsOf } from './itemButtons.ts'

const me = '027-2'
const mine = { id: me, name: '我' }
const other = { id: '027-1', name: '陈思远' }
const everything = { comment: true, create: true, update: true, delete: true }

/**
 * Leaves out `finished`, so each row sets it: for this applicant, '0' gives withdraw and '2' gives
 * submit instead.
 */
const application = { kind: 'Approval', type: '1', createdBy: mine, approver: other }
const report = { start: '', end: '', isReviewed: false }

test.each<[string, object, string]>([
  ['a post of a colleague', { kind: 'Fresh', type: '0', createdBy: other }, 'comment like reward edit delete'],
  ['a report that waits for this user', { kind: 'Fresh', type: '4', createdBy: other, report: { ...report, reviewer: mine } }, 'comment like review reward edit delete'],
  ['an own application', { ...application, finished: '0' }, 'comment withdraw edit delete'],
  ['a withdrawn one', { ...application, finished: '2' }, 'comment submit edit delete'],
  ['one that this user decides', { ...application, createdBy: other, approver: mine, finished: '0' }, 'comment agree refuse reconsider edit delete'],
  ['one that they agreed to', { ...application, createdBy: other, approver: mine, finished: '1' }, 'comment edit delete'],
  ['a task', { kind: 'Task', type: '4', createdBy: other }, 'like comment todo edit delete'],
])('what can be done with %s', (_, item, buttons) => {
  // The cast lets rows omit fields, but an application needs `createdBy`, whose id is read without
  // a check.
  expect(buttonsOf(item as Item, everything, me).join(' ')).toBe(buttons)
})

test('nobody is offered what they have no right to', () => {
  expect(buttonsOf({ kind: 'Activity', type: '1' } as Item, {}, me)).toEqual(['like', 'reward'])
})

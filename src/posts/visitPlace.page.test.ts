/*
 * Checks when the writer of a visit counts as being at its place. Each row changes a few fields of
 * a finished visit of the user from last week, and names the answer expected for it.
 */
import { expect, test } from 'vitest'
import type { Item } from './item.ts'
import { isAtVisit } from './visitPlace.ts'
import { storage } from '@/core/storage.ts'
import type { UserInfo } from '@/core/userinfo.ts'
import { getTime } from '@/utils/dates.ts'

/**
 * Both have the same name, so only the ids can tell the user from the colleague.
 */
const [me, colleague] = ['027-1', '027-2'].map(id => ({ id, name: '李伟', picture: '' })) as [Item['owner'], Item['owner']]
const [now, lastWeek] = [0, 7].map(days => `${getTime(days)} 09:00:00`) as [string, string]

// For a finished visit `endTime` counts before `createdOn`: written today but ended last week
// gives false, the reverse gives true. An open one counts as today's.
test.each<[string, Partial<Item> | undefined, boolean]>([
  ['a new one', undefined, true],
  ['one that found no place this morning', { createdOn: now, endTime: now }, true],
  ['one that was planned last week, and done this morning', { createdOn: lastWeek, endTime: now }, true],
  ['one that is still to be done', { createdOn: lastWeek, endTime: lastWeek, finished: '0' }, true],
  ['one that a colleague asked for', { owner: colleague, principal: me, endTime: now }, true],
  ['one of last week', { createdOn: lastWeek, endTime: lastWeek }, false],
  ['one of last week that was written this morning', { createdOn: now, endTime: lastWeek }, false],
  ['that of a colleague', { owner: colleague, createdOn: now, endTime: now }, false],
  ['one that a colleague was asked for', { principal: colleague, createdOn: now, endTime: now }, false],
])('whoever writes or corrects %s is there: %s', (_which, item, expected) => {
  storage.set('userinfo', { userId: me.id } as UserInfo)
  // Without an item `edited` stays undefined, which stands for a new visit.
  const edited = item && { owner: me, createdOn: lastWeek, finished: '1', ...item } as Item
  expect(isAtVisit({ title: '拜访', edited })).toBe(expected)
})

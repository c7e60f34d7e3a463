/*
 * Feeds `readItem` with rows as the server sends them, among them broken JSON, empty list parts
 * and deleted people, and checks the items that come out. Two of the tests go one step further,
 * into `namesOf` and `draftOf`, because the cells only show their effect there.
 */
import { expect, test } from 'vitest'
import { namesOf } from './namesOf.ts'
import type { NoticeItem } from './notice/index.ts'
import { readItem } from './readItem.ts'
import { draftOf } from './startDraft.ts'

test('votes and reports that cannot be read show their plain text', () => {
  // `[{` is no valid JSON: the options end up empty, while the content still shows.
  const vote = readItem('Fresh', { activityId: '1', freshType: '2', content: '吃什么？', voteOptions: '[{' })
  expect(vote).toMatchObject({ content: '吃什么？', typeName: '投票', vote: { options: [], voters: [] } })
  const report = readItem('Fresh', { activityId: '2', freshType: '6', content: '今天很忙' })
  expect(report).toMatchObject({ content: '今天很忙', plan: '' })
  expect(readItem('Fresh', { freshType: '6', content: '{"sumUp":"签约两单","plan":"回访"}' })).toMatchObject({ content: '签约两单', plan: '回访' })
})

test('people keep their ids, pictures their paths, and empty parts of a list are none', () => {
  // The doubled separator in `photoFileUrl` leaves an empty part, which must not become a picture.
  const item = readItem('Activity', {
    'activityId': '3', 'systemTypeCode': '4', 'systemTypeCode-label': '任务', 'principalId': '林晓雯', 'principalId-value': '027-2',
    'photoFileUrl': 'a.png||||||b.png|||', 'sharingAtId': '{027-1=陈思远, 030-2=销售中心}', 'relateRecordContent': '销售订单:::XS001',
  })
  expect(item).toMatchObject({
    kind: 'Task', typeName: '任务', principal: { id: '027-2', name: '林晓雯' }, sharedWith: ['027-1', '030-2'], related: { name: '销售订单-XS001' },
  })
  expect(item.pictures.map(({ path }) => path)).toEqual(['a.png', 'b.png'])
})

// A deleted person leaves an id with an empty name, so names and ids no longer line up. In the
// first row one 甲 of two has read the notice, and the other must still be listed.
test.each([
  ['had', '甲,,甲,丁', ',甲', '甲、丁'],
  ['had not', ',乙,甲,丁', '乙,甲', '丁'],
])('a notice names those who have not confirmed it, also when somebody was deleted who %s', (_whom, receivers, readers, waiting) => {
  const { notice } = readItem('Fresh', {
    'freshType': '3', 'noticeReceiptUserAndUnit': receivers, 'noticeReceiptUserAndUnit-value': '1,2,3,4',
    'noticeReadUserAndUnit': readers, 'noticeReadUserAndUnit-value': '2,3',
  }) as NoticeItem
  expect(namesOf(notice.receivers, notice.readers)).toBe(waiting)
})

// An empty array parses, but holds no `trackProgressList`, so the progress must not count as the
// record's own.
test.each([
  ['[]', false, []],
  ['{"trackProgressList":[{"label":"发货","value":"2"}]}', true, ['发货']],
])('related records that offer the progress %s', (relateEntityTrackProgressConfig, isOfRecord, steps) => {
  const { progress } = draftOf(readItem('Activity', { activityId: '4', systemTypeCode: '1', relateEntityTrackProgressConfig }))
  expect([progress.isOfRecord, progress.steps.map(({ name }) => name)]).toEqual([isOfRecord, steps])
})

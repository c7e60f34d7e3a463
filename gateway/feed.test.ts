/*
 * Tests the feed through gateway calls: votes, likes, gold rewards, receipts for notices and the
 * search for tasks. Most tests read a post, act on it, and read it again to see what was kept.
 */
import { beforeEach, expect, test } from 'vitest'
import type { FeedRow } from '../src/services/event/feed.ts'
import { postFields } from '../src/services/event/fields.ts'
import { call, clerk, manager, signIn, startOver } from './testing.ts'

// Votes, likes and rewards change data, so every test begins from a fresh start.
beforeEach(startOver)

/**
 * Gives the rows, or the error text when the answer holds no data.
 */
async function read(token: string, criteria: string, { entityName = 'Fresh', fieldNames = postFields, entityId = '' } = {}) {
  const query = { entityName, criteria, entityId, fieldNames: fieldNames.join('@@@'), firstResult: '0', maxResults: '99' }
  const { data, error_msg } = await call<{ data: FeedRow[] }>('GET /gw/event/GetQueryListView', { token, query })
  return data?.data ?? error_msg
}
/**
 * The cast only suits queries that are expected to succeed; a refusal would still arrive as text.
 */
const rowsOf = async (...args: Parameters<typeof read>) => await read(...args) as FeedRow[]

test('a vote counts once, for those who are asked, and as often as its type allows', async () => {
  const [single] = await rowsOf(clerk, '(freshType=2) and (voteType=0) order by createdOn desc')
  const vote = (token: string, voteOptions: string) =>
    call('POST /gw/fresh/SetFreshVote', { token, body: { activityId: single!.activityId, voteOptions } })
  // The clerk's refused double choice must not use up her vote, as her single choice is accepted
  // two steps later.
  expect((await vote(clerk, '0,1')).error_msg).toBe('投票选项有误')
  expect((await vote(await signIn('13800000017'), '0')).error_msg).toMatch('不在投票范围内')
  expect((await vote(clerk, '2')).error_code).toBe(0)
  expect((await vote(clerk, '2')).error_msg).toBe('您已经投过票了')
  const [after] = await rowsOf(clerk, '(1=1)', { entityId: single!.activityId! })
  // Four votes stand here though only one was accepted in this test; the others were there before.
  expect(JSON.parse(after!.voteOptions!)).toMatchObject([{ count: 2 }, { count: 1 }, { count: 1 }])
  expect(after!.voteSuccessUserAndUnit).toContain('林晓雯')
})

test('likes and rewards are counted; nobody likes twice, pays too much, or takes back what others said', async () => {
  const [post] = await rowsOf(clerk, '(freshType=0) order by createdOn desc')
  const objectId = post!.activityId!
  const like = (token: string) =>
    call<string>('POST /gw/event/addActivityRelated', { token, query: { entityName: 'MyLike' }, body: { objectId, flag: 1 } })
  // The answer carries the id of the new like, which is needed below to delete it.
  const { data: mine } = await like(clerk)
  expect((await like(clerk)).error_msg).toBe('您已经赞过了')
  const reward = (goldValue: number) => call('POST /gw/event/addGoldReward', { token: clerk, body: { activityId: objectId, goldValue, content: '' } })
  expect((await reward(5000)).error_msg).toContain('金币不足')
  expect((await reward(30)).error_code).toBe(0)
  const [counted] = await rowsOf(clerk, '(1=1)', { entityId: objectId })
  // Rewards are counted, not coins: 30 coins raise the count by one, and the refused 5000 by
  // nothing.
  expect(counted).toMatchObject({ myLikeFlag: 1, myLikeId: mine, likeCount: Number(post!.likeCount) + 1, goldRewardCount: Number(post!.goldRewardCount) + 1 })
  const remove = (token: string) => call('POST /gw/customentity/delete', { token, query: { entity: 'MyLike', record_id: mine } })
  // The manager has to try first, while the like still exists.
  expect((await remove(manager)).error_msg).toBe('不能操作别人的点赞')
  expect((await remove(clerk)).error_code).toBe(0)
  expect((await rowsOf(clerk, '(1=1)', { entityId: objectId }))[0]).toMatchObject({ myLikeFlag: 0, likeCount: post!.likeCount })
})

test('opening a notice gives the receipt that it asks for', async () => {
  const [notice] = await rowsOf(clerk, '(freshType=3) order by createdOn desc')
  expect(notice!.noticeReadUserAndUnit).not.toContain('林晓雯')
  // Reading the notice by its id counts as opening it, so the result is not needed; the next read
  // shows the receipt.
  await read(clerk, '(1=1)', { entityId: notice!.activityId! })
  expect((await rowsOf(clerk, '(1=1)', { entityId: notice!.activityId! }))[0]!.noticeReadUserAndUnit).toContain('林晓雯')
})

test('the clerk finds her tasks among all others', async () => {
  const query = { entityName: 'Activity', fieldNames: ['content', 'principalId', 'owningUser', 'systemTypeCode'] }
  const hers = await rowsOf(clerk, '(systemTypeCode=4) and (finished=0)', query)
  const all = await rowsOf(manager, '(systemTypeCode=4) and (finished=0)', query)
  // Guards the check below, since every is true for an empty list.
  expect(hers.length).toBeGreaterThan(3)
  expect(hers.every(row => [row.principalId, row.owningUser].includes('林晓雯'))).toBe(true)
  expect(all.length).toBeGreaterThanOrEqual(hers.length)
})

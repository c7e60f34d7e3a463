/*
 * Checks through gateway calls who may read, change and decide posts, reports and approvals. Two
 * people act by token, the clerk, who is lin, and the manager, who is chen, while zhou is only
 * named in requests. The tests send entities through the helpers, then judge by the error or by
 * reading back as the person concerned.
 */
import { beforeEach, expect, test } from 'vitest'
import type { FeedRow } from '../src/services/event/feed.ts'
import { call, clerk, manager, startOver } from './testing.ts'

const [chen, lin, zhou] = ['027-100100001', '027-100100002', '027-100100003']

beforeEach(startOver)

const post = (token: string, body: object, query: Record<string, string> = {}) =>
  call<{ entityId: string }>('POST /gw/fresh/CreateFreshEntity', { token, query, body: { ...body } })
const edit = (token: string, body: object, query: Record<string, string> = {}) =>
  call('POST /gw/fresh/UpdateFreshEntity', { token, query, body: { ...body } })

/**
 * Returns undefined when the list holds no such row for the reader, which is how a test sees that
 * a post is hidden. Field names are given with spaces and sent joined by '@@@'.
 */
async function read(token: string, id: string, fieldNames: string): Promise<FeedRow | undefined> {
  const query = { entityName: 'Fresh', criteria: `(activityId='${id}')`, fieldNames: fieldNames.replaceAll(' ', '@@@') }
  return (await call<{ data: FeedRow[] }>('GET /gw/event/GetQueryListView', { token, query })).data.data[0]
}

test('a post reaches those whom it names; votes that come in while its options are edited still count', async () => {
  // Ids follow the position, so '1' means the second option before and after the edit.
  const options = (...contents: string[]) => JSON.stringify(contents.map((content, id) => ({ id: String(id), content, count: 0 })))
  const vote = { freshType: '2', content: '去哪里', voteType: '0', voteDeadline: String(Date.now() + 9e7), voteUserAndUnit: [lin, zhou].join() }
  expect((await post(manager, { ...vote, voteOptions: options('西湖') })).error_msg).toBe('投票选项有误')
  const { entityId: activityId } = (await post(manager, { ...vote, voteOptions: options('西湖', '莫干山') })).data
  await call('POST /gw/fresh/SetFreshVote', { token: clerk, body: { activityId, voteOptions: '1' } })
  expect((await edit(clerk, { activityId, content: '改' })).error_msg).toContain('别人')
  // The author sends a count of 0 for both options and renames the second. The vote given to id
  // '1' must survive, so the server has to keep its own count by id and not take the one sent.
  await edit(manager, { activityId, voteOptions: options('西湖', '千岛湖') })
  expect(JSON.parse((await read(clerk, activityId, 'voteOptions'))!.voteOptions!)).toMatchObject([{ count: 0 }, { content: '千岛湖', count: 1 }])

  // Shared with zhou alone, so the clerk's read finds no row.
  const { data: other } = await post(manager, { freshType: '0', content: '只给周建明' }, { sharedUserIds: zhou })
  expect(await read(clerk, other.entityId, 'content')).toBeUndefined()
})

test('a report keeps its period until another one is chosen, and its reviewer reads it by a comment', async () => {
  const fields = 'reportStartTime reportEndTime reportStatus'
  const { entityId: activityId } = (await post(clerk, { freshType: '4', content: '{"sumUp":"签约"}', reportApprover: chen }, { reportTime: 'lastWeek' })).data
  const before = await read(clerk, activityId, fields)
  expect(before).toMatchObject({ reportStatus: '0' })
  // An empty reportTime must leave last week's period as it was, although the content changes.
  await edit(clerk, { activityId, content: '{"sumUp":"签约两单"}' }, { reportTime: '' })
  expect(await read(clerk, activityId, fields)).toEqual(before)
  // The manager is the reviewer here, so this comment takes reportStatus from '0' to '1'.
  await call('POST /gw/event/addActivityAndShare', { token: manager, query: { entityName: 'Comment' }, body: { objectId: activityId, content: '已阅' } })
  expect(await read(clerk, activityId, fields)).toMatchObject({ reportStatus: '1' })
})

const send = (token: string, path: 'add' | 'update', body: object) =>
  call<{ entityId: string }>(`POST /gw/event/${path}ActivityAndShare`, { token, query: { entityName: 'Approval' }, body: { ...body } })
const add = (token: string, entityName: string, body: object) =>
  call('POST /gw/approval/ApprovalEntityAdd', { token, query: { entityName }, body: { ...body } })
const application = { content: '报销', systemTypeCode: '5', finished: 0 }

test('an application is changed by its author and decided by its approver', async () => {
  expect((await send(clerk, 'add', { ...application, approverId: lin })).error_msg).toContain('自己')
  const { entityId: approvalId } = (await send(clerk, 'add', { ...application, approverId: chen })).data
  expect((await send(manager, 'update', { approvalId, content: '改', finished: 0 })).error_msg).toContain('别人')
  const cost = { approvalId, itemName: '车票', itemAmount: '80', description: '往返' }
  expect((await add(manager, 'ExpenseItem', cost)).error_msg).toContain('别人')
  expect((await add(clerk, 'ExpenseItem', cost)).error_code).toBe(0)
  // An update that carries finished alone is a decision, which the approver may make; above, the
  // same person was refused for changing the content. From here on the author can neither edit nor
  // add costs.
  expect((await send(manager, 'update', { approvalId, finished: 1 })).error_code).toBe(0)
  expect((await send(clerk, 'update', { approvalId, content: '再改', finished: 0 })).error_msg).toBe('审批已完成')
  expect((await add(clerk, 'ExpenseItem', cost)).error_msg).toBe('审批已完成')
})

test('whoever hands an application on writes that into its history', async () => {
  const { entityId: approvalId } = (await send(manager, 'add', { ...application, approverId: lin })).data
  // The hand-over comes first, so the clerk is no longer the approver when the history is written.
  // That entry must still be accepted, while deciding must not.
  expect((await send(clerk, 'update', { approvalId, approverId: zhou })).error_code).toBe(0)
  expect((await add(clerk, 'ApprovalHistory', { approvalId, approvalType: '1', content: '同意', nextApproverId: zhou })).error_code).toBe(0)
  expect((await send(clerk, 'update', { approvalId, finished: 1 })).error_msg).toBe('您不是该申请的审批人')
})

test('nobody agrees to their own application, whichever way they take', async () => {
  const { entityId: approvalId } = (await send(manager, 'add', { ...application, approverId: lin })).data
  const query = { entity: 'Approval', record_id: approvalId }
  const update = (body: object) => call('POST /gw/customentity/update', { token: manager, query, body: { ...body } })
  // These run in order on shared data. The last attempt changes the approver and owner of the
  // common application, so it has to stay last.
  const tries = [
    () => send(manager, 'add', { ...application, approverId: lin, finished: 1 }),
    () => call('POST /gw/customentity/add', { token: manager, query: { entity: 'Approval' }, body: { ...application, approverId: lin, finished: 1 } }),
    () => send(manager, 'update', { approvalId, finished: 1 }),
    () => send(manager, 'update', { approvalId, content: '报销', finished: 1 }),
    () => update({ finished: 1 }),
    () => add(manager, 'ApprovalHistory', { approvalId, approvalType: '1', content: '同意' }),
    async () => {
      // An appeal with the manager as both applicant and approver can be added; it is handling it
      // that must be refused.
      const missed = { mendCardTime: '2026-01-05 09:00', attendanceScheduleId: '031-100100001', reason: '忘记打卡', approver: chen }
      const { data } = await call<{ record_id: string }>('POST /gw/customentity/add', { token: manager, query: { entity: 'AttendanceAppeal' }, body: missed })
      return call('POST /gw/attendance/handleAttendanceAppeal', { token: manager, body: { id: data.record_id, handleResult: '1' } })
    },
    async () => {
      // Even with approver and owner rewritten, the manager who made the application must not
      // finish it.
      await update({ approverId: chen, owningUser: zhou })
      return send(manager, 'update', { approvalId, finished: 1 })
    },
  ]
  // The source of the attempt serves as the message, so a failure shows which way got through.
  for (const go of tries) expect((await go()).error_msg, String(go)).toBe('不能审批自己的申请')
})

/*
 * Tests punching in and out as a clerk, and the request for a punch that was missed. The first
 * test goes through the refusals before the punches that succeed, and then finds both in one
 * record of the day. The second follows a request from the clerk through the manager's message to
 * the decision, and sees the day's figures and record change. Both start from fresh data.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AttendanceFigures, AttendanceSchedule, PunchRecord, PunchView } from '../src/services/attendance.ts'
import type { WorkMessage } from '../src/services/messages.ts'
import { getTime } from '../src/utils/dates.ts'
import { call, clerk, manager, startOver } from './testing.ts'

beforeEach(startOver)

const clerkId = '027-100100002'
const attendance = <T>(query: Record<string, string>) => call<T>('GET /gw/attendance/attendance', { token: clerk, query })
/**
 * Start and end are the same day, so the list holds the clerk's records of that day alone.
 */
const turnsOn = async (day: string) =>
  (await attendance<{ attendanceList: PunchRecord[] }>({ action: 'statistics', startTime: day, endTime: day, userId: clerkId })).data.attendanceList

test('a punch from outside or from nowhere takes a remark and a photo, and each kind follows the other', async () => {
  const { data: view } = await attendance<PunchView>({ action: 'initView', locationLat: '', locationLng: '', type: '0' })
  expect(view.error_code).toBe(2)
  // The place goes under a name that depends on the kind: type '0' sends `onLngLat`, type '1'
  // sends `offLngLat`.
  const punch = (type: string, place: string, more = {}) => attendance({
    action: 'attendance', attendanceScheduleId: view.attendanceSchedule, type, [type === '0' ? 'onLngLat' : 'offLngLat']: place, ...more,
  })
  // The place that the view itself names counts as being at work, so a punch from there needs
  // neither remark nor photo.
  const atWork = `${view.attendancelat},${view.attendancelng}`
  expect((await punch('0', '')).error_msg).toContain('外勤打卡')
  // A remark alone is not enough; the same punch passes below once it has a photo too.
  expect((await punch('0', '30.2,120.1', { workOnDesc: '拜访客户' })).error_msg).toContain('外勤打卡')
  // The place is right here, so what is refused is the order: the end of work cannot come before
  // its start.
  expect((await punch('1', atWork)).error_msg).toContain('还没有上班')
  expect((await punch('0', '30.2,120.1', { workOnDesc: '拜访客户', workOnPhotoPath: 'shop/1.svg' })).error_code).toBe(0)
  expect((await punch('0', atWork)).error_msg).toContain('已经上班')
  expect((await punch('1', atWork)).error_code).toBe(0)
  // One element is expected, so the second punch completes the record of the first and does not
  // add another.
  expect(await turnsOn(getTime(0))).toMatchObject([{ workOnPhotoPath: 'shop/1.svg', endWorkTime: expect.stringContaining(getTime(0)) }])
})

test('a missing punch is asked for, and stands in its day once the approver agrees', async () => {
  const day = getTime(1)
  // Counts the clerk's missing punches of that day: 1 before the request, and 0 once it is
  // granted.
  const lacking = async () => (await attendance<AttendanceFigures>({ action: 'rank', startTime: day, endTime: day })).data.lackCard
  expect(await lacking()).toBe(1)
  const { data: [schedule] } = await call<AttendanceSchedule[]>('GET /gw/attendance/getAttendanceScheduleList', { token: clerk, query: { date: day } })
  const asked = await call('POST /gw/attendance/saveAttendanceAppeal', {
    token: clerk,
    body: { mendCardTime: `${day} 18:05`, attendanceScheduleId: schedule!.attendanceScheduleId, reason: '忘记打卡', picture: '', approver: '027-100100001' },
  })
  expect(asked).toMatchObject({ error_code: 0 })

  // The manager is the approver named in the request, and the message about it must come first in
  // the list. Its `relatedId` is the id by which the request is decided and, below, deleted.
  const { data: [message] } = await call<WorkMessage[]>('GET /gw/message/GetMessageNotificationsByTypeNew', { token: manager })
  expect(message).toMatchObject({ entityName: 'AttendanceAppeal', msgType: 'Submit' })
  const decide = (token: string) =>
    call('POST /gw/attendance/handleAttendanceAppeal', { token, body: { id: message!.relatedId, handleResult: '1', handleDesc: '' } })
  expect((await decide(clerk)).error_msg).toContain('不由您审批')
  expect((await decide(manager)).error_code).toBe(0)
  // A request is decided once; the second attempt must not change anything.
  expect((await decide(manager)).error_msg).toContain('已处理')
  expect(await lacking()).toBe(0)
  // The time was asked for to the minute and is kept with seconds: 18:05 becomes 18:05:00.
  expect(await turnsOn(day)).toMatchObject([{ endWorkTime: `${day} 18:05:00` }])
  // Even the clerk who made the request cannot delete it after it has been handled.
  const deleted = await call('POST /gw/event/delActivityRelated', { token: clerk, body: { entityId: message!.relatedId } })
  expect(deleted.error_msg).toContain('不能删除')
})

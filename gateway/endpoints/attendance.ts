/*
 * Handles clock punches, attendance figures and appeals for a missed punch. One GET route picks a
 * function from a table by its action parameter, and the appeals have routes of their own. Punches
 * are written into the turns that turnsOf keeps for a user, while appeals are records of an
 * entity. An appeal is saved as pending, then approved or rejected once by its approver, and an
 * approval passes its time on to mend for the owner.
 */
import type { AttendanceAppeal, AttendanceSchedule, PunchType, PunchView } from '../../src/services/attendance.ts'
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { accept } from '../engine/acceptance.ts'
import {
  emptyTurn, fenceOf, figuresOf, isAtWork, mend, nextPunch, openTurn, scheduleNamed, scheduleOn, turnsOf,
} from '../engine/attendance.ts'
import { tell } from '../engine/messages.ts'
import { isStored } from '../engine/objectStore.ts'
import { emptyRecord, recordOf, shown, tableOf } from '../engine/records.ts'
import { stored } from '../engine/values.ts'
import { entityNamed } from '../entities/index.ts'
import { type User, users } from '../organisation/people.ts'

const actions: Record<string, (call: UserCall) => unknown> = {
  getStatus: ({ user }) => ({ type: nextPunch(user) }),

  initView({ user, query }): PunchView {
    // The schedule of a turn still open comes before today's, so that the user ends work by the
    // schedule they began with.
    const schedule = openTurn(user)?.schedule ?? scheduleOn(user, new Date())
    const { lat, lng } = fenceOf(user)
    return {
      attendanceSchedule: schedule.attendanceScheduleId!,
      error_code: isAtWork(user, Number(query.locationLat), Number(query.locationLng)) ? 0 : 2,
      startWork: schedule.startWork!,
      endWork: schedule.endWork!,
      elasticTime: Number(schedule.elasticTime),
      attendancelat: lat,
      attendancelng: lng,
      radius: Number(schedule.radius),
    }
  },

  attendance: punch,

  statistics({ user, query }) {
    const userId = demand(query, 'userId')
    const whose = users().find(each => each.userId === userId && each.oid === user.oid)
    // An unknown user, one of another company and a forbidden one get the same refusal. Clerks may
    // ask for themselves alone; other roles for anyone in their company.
    if (!whose || whose !== user && user.role === 'clerk') throw new Refusal('您没有权限查看他人的考勤')
    const [from, to] = [demand(query, 'startTime'), demand(query, 'endTime')]
    // Days are compared as texts, and both the first and the last day count.
    const turns = turnsOf(whose).filter(({ day }) => day >= from && day <= to)
    // The turn is copied before its schedule is replaced by the name, so the kept turn still holds
    // the full schedule.
    return { attendanceList: turns.map(turn => ({ ...turn, schedule: turn.schedule.name })) }
  },

  rank: ({ user, query }) => figuresOf(user, demand(query, 'startTime'), demand(query, 'endTime')),
}

/** From outside the fence, a punch takes a remark and a photo. */
function punch({ user, query }: UserCall) {
  // Type 0 starts work and type 1 ends it; the type also decides which of the On and Off
  // parameters are read.
  const type = Number(demand(query, 'type')) as PunchType
  const side = type === 1 ? 'Off' : 'On'
  const schedule = scheduleNamed(user, demand(query, 'attendanceScheduleId'))
  // Latitude comes first: "31.2,121.5" gives latitude 31.2 and longitude 121.5. A missing
  // parameter gives 0 for both.
  const [latitude = 0, longitude = 0] = (query[type === 1 ? 'offLngLat' : 'onLngLat'] ?? '').split(',').map(Number)
  const photo = query[`work${side}PhotoPath`] ?? ''
  // All refusals come before the first write, so a refused punch leaves the turns unchanged. The
  // type must be the one that nextPunch expects.
  if (type !== nextPunch(user)) throw new Refusal(type === 1 ? '您还没有上班打卡' : '您已经上班打卡')
  if (photo && !isStored('img', photo)) throw new Refusal('照片尚未上传')
  if (!isAtWork(user, latitude, longitude) && !(photo && query[`work${side}Desc`])) throw new Refusal('外勤打卡需要备注和照片')

  const now = stored(new Date())
  const turn = openTurn(user) ?? emptyTurn(now.slice(0, 10), schedule)
  // The new turn is added before it is filled; the lines below write to the same object. Ending
  // work changes the open turn in place.
  if (type === 0) turnsOf(user).push(turn)
  turn[type === 1 ? 'endWorkTime' : 'startWorkTime'] = now
  turn[`work${side}Position`] = query[type === 1 ? 'offPosition' : 'onPosition'] ?? ''
  turn[`work${side}PhotoPath`] = photo
}

/**
 * The state in which an appeal can still be decided; a decision replaces it with 1 or -1.
 */
const pendingAppeal = '10'

const appeals = () => entityNamed('AttendanceAppeal')

/** Concerns the one who asks and the one who decides. */
function appealOf(user: User, args: Arguments<unknown>) {
  const record = recordOf(user.oid, appeals(), demand(args, 'id'))
  if (![record.owningUser, record.approver].includes(user.userId)) throw new Refusal('您没有查看该数据的权限')
  return record
}

/**
 * For these fields the client gets a readable text beside the stored value, under the field's name
 * with Label added, such as approverLabel.
 */
const labelled = ['attendanceScheduleId', 'approver', 'owningUser', 'createdBy']

export const attendance: Endpoints = {
  'GET /gw/attendance/attendance'(call) {
    const action = actions[demand(call.query, 'action')]
    if (!action) throw new Refusal('没有这种考勤操作')
    return action(call)
  },

  'GET /gw/attendance/getAttendanceScheduleList': ({ query, user }): AttendanceSchedule[] => {
    // The time makes the date parse as local midnight; a bare date such as 2025-03-05 would be
    // read as UTC and could fall on another day.
    const { attendanceScheduleId, name, startWork, endWork } = scheduleOn(user, new Date(`${demand(query, 'date')} 00:00`))
    return [{ attendanceScheduleId: attendanceScheduleId!, name: name!, startWork: startWork!, endWork: endWork! }]
  },

  'POST /gw/attendance/saveAttendanceAppeal'({ body, user }) {
    // Just these five values are taken from the request, so a client cannot set the result or the
    // owner.
    const { mendCardTime, attendanceScheduleId, reason, picture, approver } = body
    const entity = appeals()
    const values = accept(user, entity, { mendCardTime, attendanceScheduleId, reason, picture, approver })
    if (values.mendCardTime! > stored(new Date(), 5)) throw new Refusal('不能申请未来时间的补卡')
    if (approver === user.userId) throw new Refusal('审批人不能是自己')
    // The record is created after the checks above, so a refused appeal leaves no empty record
    // behind.
    const id = emptyRecord(user.oid, entity)
    const now = stored(new Date())
    const record = Object.assign(tableOf(user.oid, entity).get(id)!, values, {
      [entity.id]: id,
      handleResult: pendingAppeal,
      owningUser: user.userId,
      owningBusinessUnit: user.profile.businessUnitId,
      createdBy: user.userId,
      createdOn: now,
      modifiedBy: user.userId,
      modifiedOn: now,
    })
    tell(user, [values.approver!], 'Submit', { entity, record }, () => `${user.profile.userName}提交的补卡申请等待您审批`)
  },

  'GET /gw/attendance/getAttendanceAppeal'({ query, user }) {
    const record = appealOf(user, query)
    const labels = labelled.map(name => [`${name}Label`, shown(user.oid, appeals().fields.get(name)!, record[name])])
    return { ...record, ...Object.fromEntries(labels) } as unknown as AttendanceAppeal
  },

  'POST /gw/attendance/handleAttendanceAppeal'({ body, user }) {
    const record = appealOf(user, body)
    const handleResult = demand(body, 'handleResult')
    // appealOf also lets the owner through, for reading, so the approver has to be checked again
    // here.
    if (record.approver !== user.userId) throw new Refusal('该申请不由您审批')
    if ([record.owningUser, record.createdBy].includes(user.userId)) throw new Refusal('不能审批自己的申请')
    // Stops a second decision, which could otherwise mend the same punch twice.
    if (record.handleResult !== pendingAppeal) throw new Refusal('该申请已处理')
    if (!['1', '-1'].includes(handleResult)) throw new Refusal('请选择审批结果')
    const owner = users().find(({ userId }) => userId === record.owningUser)!
    Object.assign(record, { handleResult, handleDesc: String(body.handleDesc ?? ''), handleTime: stored(new Date()) })
    if (handleResult === '1') mend(owner, record.mendCardTime!, scheduleNamed(owner, record.attendanceScheduleId!))
    tell(user, [owner.userId], 'Audit', { entity: appeals(), record }, () =>
      `您${record.mendCardTime}的补卡申请${handleResult === '1' ? '已通过' : '被驳回'}`)
  },
}

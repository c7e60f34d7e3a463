/*
 * Keeps one list of turns for each user and answers from it: which punch comes next, whether a
 * place lies within the fence, and how the days between two dates were worked. The list is made up
 * when turnsOf is first called and handed out by reference after that, so what mend changes shows
 * in openTurn and figuresOf. It must stay ordered by day, because those two take its last and
 * first entry as the latest and earliest.
 */
import type { AttendanceFigures, PunchRecord, PunchType } from '../../src/services/attendance.ts'
import { gps_bgps, metresFrom } from '../../src/utils/tools/places.ts'
import { Refusal } from '../call.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { workplaces } from '../organisation/places.ts'
import { state } from '../state.ts'
import { Maker } from './maker.ts'
import { tableOf } from './records.ts'
import { stored, type Values } from './values.ts'

/** A turn of work of one user. */
export interface Turn extends PunchRecord {
  day: string
  /**
   * The record itself, not its id: mend finds a turn by comparing this object.
   */
  schedule: Values
}

const books = state(() => new Map<string, Turn[]>())

/** All turns of a user, the oldest first. */
export function turnsOf(user: User): Turn[] {
  // An empty list counts as known too, so a user without turns is not made up again.
  const known = books().get(user.userId)
  if (known) return known
  const turns = firstTurns(user)
  books().set(user.userId, turns)
  return turns
}

const dayBefore = (days: number) => {
  const now = new Date()
  // The constructor carries days across months: 2 May less 3 is 29 April.
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() - days)
}

/**
 * Also how many days back figuresOf looks for absences.
 */
const history = 62

/** The last two months. Now and then somebody is late or away, and yesterday the punch at the end is missing. */
function firstTurns(user: User): Turn[] {
  const make = new Maker(user.oid, user.userId, () => [])
  const days = make.count(history)
  // Counts down from `days` to 1, which puts the oldest turn first and leaves today without one.
  return Array.from({ length: days }, (_, index) => days - index).flatMap(ago => {
    const date = dayBefore(ago)
    const schedule = scheduleOn(user, date)
    // Yesterday passes this line even on a weekend, since both reasons for skipping need `ago >
    // 1`.
    if (ago > 1 && (schedule.weekend === '1' || make.chance(0.04))) return []
    const turn = emptyTurn(stored(date, 3), schedule)
    const address = workplaces[user.oid]!.address
    Object.assign(turn, {
      startWorkTime: `${turn.day} ${timeAt(schedule.startWork!, make.chance(0.1) ? make.between(12, 45) : -make.between(0, 25))}`,
      workOnPosition: address,
    })
    // With its end left blank, yesterday's turn is counted under `lackCard`.
    if (ago > 1) {
      Object.assign(turn, {
        endWorkTime: `${turn.day} ${timeAt(schedule.endWork!, make.chance(0.06) ? -make.between(10, 60) : make.between(0, 70))}`,
        workOffPosition: address,
      })
    }
    return [turn]
  })
}

export const emptyTurn = (day: string, schedule: Values): Turn => ({
  day, schedule, startWorkTime: '', endWorkTime: '', workOnPosition: '', workOffPosition: '', workOnPhotoPath: '', workOffPhotoPath: '',
})

/**
 * Reads only hours and minutes: `09:05:30` gives 545. Callers first cut the date off.
 */
export const minutesOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5))
/**
 * The Date carries minutes over the hour: `09:00` with -15 is minute 525, so 08:45.
 */
const timeAt = (time: string, later: number) => stored(new Date(2000, 0, 1, 0, minutesOf(time) + later)).slice(11)

const schedulesOf = ({ oid }: User) => [...tableOf(oid, entityNamed('AttendanceSchedule')).values()]

/**
 * Sunday is 0 and Saturday 6, so both leave no remainder and count as weekend. A company needs a
 * schedule of each kind, as the result is asserted.
 */
export const scheduleOn = (user: User, date: Date): Values =>
  schedulesOf(user).find(({ weekend }) => weekend === (date.getDay() % 6 ? '0' : '1'))!

/** The turn of today that has begun and not ended. */
export const openTurn = (user: User) => {
  // A turn left open on an earlier day is not taken up again.
  const last = turnsOf(user).at(-1)
  return last?.day === stored(new Date(), 3) && last.startWorkTime && !last.endWorkTime ? last : undefined
}

export const nextPunch = (user: User): PunchType => openTurn(user) ? 1 : 0

/** The middle of the fence around the company, in BD-09. */
export function fenceOf({ oid }: User) {
  const { longitude, latitude } = workplaces[oid] ?? workplaces[1001]!
  return gps_bgps(longitude, latitude)
}

/** A place that is not known lies outside. */
export function isAtWork(user: User, latitude: number, longitude: number): boolean {
  if (!latitude || !longitude) return false
  const { lat, lng } = fenceOf(user)
  // The given place has to be in BD-09 as well, or the distance would be off. A place exactly on
  // the radius is still at work.
  const { east, south } = metresFrom({ latitude: lat, longitude: lng }, { latitude, longitude })
  return Math.hypot(east, south) <= Number(scheduleOn(user, new Date()).radius)
}

/** What a granted request adds to its day. */
export function mend(user: User, time: string, schedule: Values) {
  const turns = turnsOf(user)
  const day = time.slice(0, 10)
  // A day can hold one turn for each schedule. A copy of a schedule with equal values would not
  // match.
  let turn = turns.find(each => each.day === day && each.schedule === schedule)
  if (!turn) {
    turn = emptyTurn(day, schedule)
    // Goes in behind the last earlier day, which keeps the order; without an earlier day the index
    // is -1 and the turn comes first.
    turns.splice(turns.findLastIndex(each => each.day < day) + 1, 0, turn)
  }
  const minutes = minutesOf(time.slice(11))
  // From 09:00 to 18:00, 13:00 is nearer the start (240 against 300 minutes); 13:30 is a tie and
  // counts as the end.
  const isNearStart = minutes - minutesOf(schedule.startWork!) < minutesOf(schedule.endWork!) - minutes
  // If just one punch is there, the other is filled in. If both or neither are, the nearer one is
  // set, replacing what stood there.
  const isStart = turn.startWorkTime ? !!turn.endWorkTime && isNearStart : !!turn.endWorkTime || isNearStart
  if (isStart) Object.assign(turn, { startWorkTime: `${time}:00`, workOnPosition: '补卡' })
  else Object.assign(turn, { endWorkTime: `${time}:00`, workOffPosition: '补卡' })
}

/** How a user worked between two days; today counts as far as it has come. */
export function figuresOf(user: User, from: string, to: string): AttendanceFigures {
  const today = stored(new Date(), 3)
  const all = turnsOf(user)
  const turns = all.filter(({ day }) => day >= from && day <= to)
  // With a start at 09:00 and an elastic time of 10, 09:09 is in time and 09:10 is late.
  const late = turns.filter(({ startWorkTime, schedule }) => startWorkTime
    && minutesOf(startWorkTime.slice(11)) >= minutesOf(schedule.startWork!) + Number(schedule.elasticTime))
  const early = turns.filter(({ endWorkTime, schedule }) => endWorkTime && minutesOf(endWorkTime.slice(11)) < minutesOf(schedule.endWork!))
  const lacking = turns.filter(({ day, startWorkTime, endWorkTime }) => day < today && !(startWorkTime && endWorkTime))
  const whole = turns.filter(({ startWorkTime, endWorkTime }) => startWorkTime && endWorkTime)
  const hours = whole.reduce((sum, turn) => sum + (minutesOf(turn.endWorkTime.slice(11)) - minutesOf(turn.startWorkTime.slice(11))) / 60, 0)
  // Days before the first turn on record do not count as absences. Without turns, today is the
  // bound, and none are left.
  const absent = Array.from({ length: history }, (_, index) => dayBefore(index + 1))
    .filter(date => scheduleOn(user, date).weekend === '0')
    .map(date => stored(date, 3))
    .filter(day => day >= from && day <= to && day >= (all[0]?.day ?? today) && !turns.some(turn => turn.day === day))
  const days = (list: readonly Turn[]) => list.map(({ day }) => ({ createdOn: day }))
  return {
    avgWorkHours: (whole.length && hours / whole.length).toFixed(1),
    attendanceNum: new Set(turns.map(({ day }) => day)).size,
    lateNum: late.length,
    earlyNum: early.length,
    lackCard: lacking.length,
    absenteeismNum: absent.length,
    arrAttendance: days(turns),
    arrLate: days(late),
    arrEarly: days(early),
    arrLackCard: days(lacking),
    arrAbsenteeism: absent.map(createdOn => ({ createdOn })),
  }
}

export function scheduleNamed(user: User, id: string): Values {
  // Searches only the schedules of the user's own company.
  const schedule = schedulesOf(user).find(({ attendanceScheduleId }) => attendanceScheduleId === id)
  if (!schedule) throw new Refusal('班次不存在')
  return schedule
}

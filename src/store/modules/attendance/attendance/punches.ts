import { ref, shallowRef } from 'vue'
import { isUnanswered, type ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import { vibrate } from '@/platform/index.ts'
import { type PunchType, type PunchView, req_attendance, req_cs_attendance, req_kq_attendance } from '@/services/attendance.ts'
import type { Position } from '@/utils/map.ts'
import { gps_bgps } from '@/utils/tools/places.ts'

/** A position that the server has just placed in a schedule and its fence. */
export interface CheckedPosition {
  view: PunchView
  position: Position
}

interface Punch extends CheckedPosition {
  remark?: string
  /** Where a photo was stored. */
  photo?: string
}

/** In milliseconds. */
const pauseAfterPunch = 14_000

/** What the server needs to know before it takes a punch: its kind, the schedule and the place. */
export function usePunches() {
  /** The kind of the next punch; null until the server has said it. */
  const next = ref<PunchType | null>(null)
  /** The server's last word on a position. */
  const view = shallowRef<PunchView | null>(null)
  /** When the last punch was taken, in milliseconds. */
  const punchedAt = ref(0)
  /** Whether one is on its way, from whatever page: its user may have left that, and come back. */
  const isPunching = ref(false)
  /** The kind of a punch that failed as far as anybody knows. */
  let doubtful: PunchType | null = null
  let kindTurn = 0
  let checkTurn = 0

  onSessionReset(forget)

  function forget() {
    kindTurn++
    checkTurn++
    next.value = null
    view.value = null
    punchedAt.value = 0
    doubtful = null
  }

  async function ATTENDANCE_INIT(): Promise<true | null> {
    const mine = ++kindTurn
    const { success, data } = await req_kq_attendance()
    if (mine !== kindTurn) return null
    const type = Number(data?.type ?? NaN)
    next.value = success && (type === 0 || type === 1) ? type : null
    if (next.value === null) return null
    if (doubtful !== null && doubtful !== next.value) {
      // It was taken after all, and the next one must not follow at once.
      punchedAt.value = Date.now()
      doubtful = null
    }
    return true
  }

  /** Asks where a position lies; null when nobody knows. Whether one may punch on a day without a schedule is the server's matter. */
  async function REQ_CS_ATTENDANCE(position: Position, lastKnown: PunchType | null = null): Promise<CheckedPosition | null> {
    const mine = ++checkTurn
    const { latitude, longitude } = toServer(position)
    const { success, data, msg } = await req_cs_attendance(latitude, longitude, next.value ?? lastKnown ?? 0)
    if (!success) return tell(msg && '获取定位失败')
    if (mine === checkTurn) view.value = data
    if (wordOn(data)) tell(wordOn(data))
    return { view: data, position }
  }

  /** A second punch beside the first, or right after it, would end the work that has just begun. */
  function mayPunch(): boolean {
    const isTooSoon = Date.now() < punchedAt.value + pauseAfterPunch
    if (isTooSoon) tell('15秒内不能再次打卡哦')
    return !isTooSoon && !isPunching.value
  }

  /** All of a punch that has an end: the phone may wait for its place, or for a photo, for ever. */
  async function punchOnce(punch: () => Promise<unknown>): Promise<void> {
    if (!mayPunch()) return
    isPunching.value = true
    try {
      await punch()
    } finally {
      isPunching.value = false
    }
  }

  async function REQ_QD_ATTENDANCE(punch: Punch): Promise<true | null> {
    const type = next.value
    if (type === null) return tell('打卡失败，请重新加载...')
    const reply = await send(type, punch)
    doubtful = isUnanswered(reply) ? type : null
    if (!reply.success && !await hasArrived(type, reply)) return tell(reply.msg && '打卡失败，请重新加载...')
    kindTurn++
    next.value = type === 0 ? 1 : 0
    punchedAt.value = Date.now()
    tell(translate(type === 0 ? 'attendance.gotowork' : 'attendance.gooffwork'))
    vibrate(80)
    return true
  }

  /** A punch without an answer may have been taken: then the server expects the other kind. */
  async function hasArrived(type: PunchType, reply: ResponseData): Promise<boolean> {
    await ATTENDANCE_INIT()
    return isUnanswered(reply) && next.value !== null && next.value !== type
  }

  return { next, view, isPunching, mayPunch, punchOnce, ATTENDANCE_INIT, REQ_CS_ATTENDANCE, REQ_QD_ATTENDANCE }
}

/** What the server has to say about a place, beside whether it lies in the fence. */
export const wordOn = ({ error_code, error }: PunchView) => error_code === 1 && error || ''

function send(type: PunchType, { view: { attendanceSchedule }, position, remark = '', photo }: Punch) {
  const { latitude, longitude } = toServer(position)
  // Without a place, a punch would read like a missing one.
  const here = [position.address || '位置未知', latitude === '' ? '' : `${latitude},${longitude}`, remark] as const
  return type === 0
    ? req_attendance(attendanceSchedule, type, ...here, '', '', '', photo)
    : req_attendance(attendanceSchedule, type, '', '', '', ...here, photo)
}

/** The server counts in another system than the phone. A place that is not known stays so. */
function toServer({ latitude, longitude }: Position) {
  if (latitude === '' || longitude === '') return { latitude: '', longitude: '' } as const
  const { lat, lng } = gps_bgps(longitude, latitude)
  return { latitude: lat, longitude: lng }
}

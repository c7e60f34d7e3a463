import { createAnswers } from './answers.ts'
import { signedInUser } from '@/core/session.ts'
import { type PunchRecord, req_tj_attendance } from '@/services/attendance.ts'
import { imgUrl } from '@/utils/tools/addresses.ts'

/** One punch of a day, or the lack of it. */
export interface PunchStep {
  title: '上班打卡' | '下班打卡'
  /** "08:55" */
  time: string
  /** Empty where the punch is missing. */
  address: string
  photo?: string
}

/** The punches of the user, by day. */
export function useDays() {
  const { answers: days, load } = createAnswers(
    day => req_tj_attendance(day, day, signedInUser()!.userId),
    reply => (reply?.attendanceList ?? []).flatMap(stepsOf),
  )

  return { days, REQ_TJ_ATTENDANCE: load }
}

const stepsOf = (record: PunchRecord): PunchStep[] => [
  { title: '上班打卡', time: clock(record.startWorkTime), address: record.workOnPosition, photo: picture(record.workOnPhotoPath) },
  { title: '下班打卡', time: clock(record.endWorkTime), address: record.workOffPosition, photo: picture(record.workOffPhotoPath) },
]

/** The time of day, whether or not the date stands before it. */
const clock = (time: string) => /\d\d?:\d\d/.exec(time)?.[0] ?? ''
const picture = (path: string) => path ? imgUrl(path) : undefined

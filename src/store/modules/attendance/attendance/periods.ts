/*
 * Loads attendance figures for a span of days and turns each reply into named rows for display.
 * Start and end are joined into one key, under which the answer is kept.
 */
import { createAnswers } from './answers.ts'
import { type AttendanceFigures, req_tjgq_attendance } from '@/services/attendance.ts'

export interface Figure {
  name: string
  value: string
  /** The days behind it. */
  days: string[]
}

const figures: [name: string, value: keyof AttendanceFigures, days: `arr${string}` & keyof AttendanceFigures][] = [
  ['平均工时', 'avgWorkHours', 'arrAttendance'],
  ['出勤天数', 'attendanceNum', 'arrAttendance'],
  ['迟到', 'lateNum', 'arrLate'],
  ['早退', 'earlyNum', 'arrEarly'],
  ['缺卡', 'lackCard', 'arrLackCard'],
  ['旷工', 'absenteeismNum', 'arrAbsenteeism'],
]

/**
 * `usePeriods` splits the key at the space again, so neither date may contain one.
 */
export const periodKey = (start: string, end: string) => `${start} ${end}`

/** How the user worked in a week or a month. */
export function usePeriods() {
  const { answers: periods, load } = createAnswers(key => {
    const [start = '', end = ''] = key.split(' ')
    return req_tjgq_attendance(start, end)
  }, reply => reply ? readFigures(reply) : undefined)

  return { periods, GETMONTH: (start: string, end: string) => load(periodKey(start, end)) }
}

/**
 * Two records of '2024-05-03 08:55' and '2024-05-03 18:02' leave one day, '2024-05-03'; year-first
 * dates sort correctly as text.
 */
const readFigures = (data: AttendanceFigures): Figure[] => figures.map(([name, value, days]) => ({
  name,
  value: String(data[value] ?? 0),
  days: [...new Set((data[days] ?? []).map(({ createdOn }) => createdOn.slice(0, 10)))].sort(),
}))

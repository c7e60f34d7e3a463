import type { PunchType, PunchView } from '@/services/attendance.ts'
import { ChangeStrToMinutes } from '@/utils/dates.ts'

/** What a punch at this time of day would be; nothing when it is in time. */
export function punchMark(type: PunchType, { startWork, endWork, elasticTime }: PunchView, time: string): '迟到' | '早退' | '' {
  const now = ChangeStrToMinutes(time)
  if (type === 1) return now < ChangeStrToMinutes(endWork) ? '早退' : ''
  return now < ChangeStrToMinutes(startWork) + Number(elasticTime || 0) ? '' : '迟到'
}

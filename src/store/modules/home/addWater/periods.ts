import { addMonth, getTime, getWeekStartDates, mGetDate } from '@/utils/dates.ts'

export type PeriodLength = 'day' | 'week' | 'month'

/** From the first day to the last one. */
export interface Period {
  from: string
  to: string
}

/** The day, week or month that lies so many of them from the present one. */
export function periodAt(length: PeriodLength, distance = 0): Period {
  if (length === 'week') {
    const [from, to] = getWeekStartDates(distance)
    return { from, to }
  }
  if (length === 'day') return { from: getTime(-distance), to: getTime(-distance) }
  const month = addMonth(distance)
  const [year = '', number = ''] = month.split('-')
  return { from: `${month}-01`, to: `${month}-${mGetDate(year, number)}` }
}

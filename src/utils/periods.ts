import { ref } from 'vue'
import { formatDate } from './dates.ts'
import { onEvent } from '@/platform/index.ts'

/** The present day. Phones keep pages open over night: what is about today follows. */
export const today = ref(formatDate(Date.now()))

const turn = () => { today.value = formatDate(Date.now()) }
onEvent('appShow', turn)
setInterval(turn, 5000)

export type PeriodLength = 'day' | 'week' | 'month'

/** From the first day to the last one. */
export interface Period {
  from: string
  to: string
}

/** The day, week or month that lies so many of them from the present one. Weeks start on Monday. */
export function periodAt(length: PeriodLength, distance = 0): Period {
  const [year, month, day] = today.value.split('-').map(Number) as [number, number, number]
  const dayAt = (months: number, date: number) => formatDate(new Date(year, month - 1 + months, date))
  if (length === 'month') return { from: dayAt(distance, 1), to: dayAt(distance + 1, 0) }
  if (length === 'day') return { from: dayAt(0, day + distance), to: dayAt(0, day + distance) }
  const monday = day - (new Date(year, month - 1, day).getDay() + 6) % 7 + 7 * distance
  return { from: dayAt(0, monday), to: dayAt(0, monday + 6) }
}

import { ref } from 'vue'
import { daysOf, formatDate } from './dates.ts'
import { onEvent } from '@/platform/index.ts'

/** The present day. Phones keep pages open over night: what is about today follows. */
export const today = ref(formatDate(Date.now()))

const turn = () => { today.value = formatDate(Date.now()) }
onEvent('appShow', turn)
setInterval(turn, 5000)

/** As in "周三". */
export const weekdayOf = (day: string) => `周${'日一二三四五六'[new Date(`${day}T00:00`).getDay()]}`

export type PeriodLength = Parameters<typeof daysOf>[0]

/** From the first day to the last one. */
export interface Period {
  from: string
  to: string
}

/** The day, week or month that lies so many of them from the present one. */
export function periodAt(length: PeriodLength, distance = 0): Period {
  const [from, to] = daysOf(length, distance, new Date(`${today.value}T00:00`))
  return { from, to }
}

import { ref } from 'vue'
import { daysOf, formatDate } from './dates.ts'
import { onEvent } from '@/platform/index.ts'

/** Phones keep pages open over night, so this changes at midnight. */
export const today = ref(formatDate(Date.now()))

const turn = () => { today.value = formatDate(Date.now()) }
onEvent('appShow', turn)

/** At midnight sharp; also within seconds where a phone has slept, or was set to another time. */
function keepTurning() {
  turn()
  setTimeout(keepTurning, Math.min(5000, new Date(Date.now()).setHours(24, 0, 0, 0) - Date.now()))
}
keepTurning()

export const weekdayOf = (day: string) => `周${'日一二三四五六'[new Date(`${day}T00:00`).getDay()]}`

export type PeriodLength = Parameters<typeof daysOf>[0]

export interface Period {
  from: string
  to: string
}

/** `distance` counts from the present one; those before it are negative. */
export function periodAt(length: PeriodLength, distance = 0): Period {
  const [from, to] = daysOf(length, distance, new Date(`${today.value}T00:00`))
  return { from, to }
}

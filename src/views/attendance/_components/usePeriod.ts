/*
 * Derives a range, its labels and its figures from two refs: a unit, and a distance in units from
 * now. A watcher on the range's key asks the attendance store for each new range, the first one at
 * once. The figures are looked up in that store under the same periodKey.
 */
import { computed, ref, watch } from 'vue'
import { translate } from '@/core/translate.ts'
import { toast } from '@/platform/index.ts'
import { useAttendance } from '@/store/modules/attendance/attendance/index.ts'
import { periodKey } from '@/store/modules/attendance/attendance/periods.ts'
import { periodAt } from '@/utils/periods.ts'

export type PeriodUnit = 'week' | 'month'

/** The week or month that a page shows, counted from the present one, and the figures of that period alone. */
export function usePeriod(first: PeriodUnit, firstMonth = '') {
  const attendance = useAttendance()
  const unit = ref(first)
  const distance = ref(firstMonth ? monthsFromNow(firstMonth) : 0)

  const range = computed((): [start: string, end: string] => {
    const { from, to } = periodAt(unit.value, distance.value)
    return [from, to]
  })
  const month = computed(() => range.value[0].slice(0, 7))
  const name = computed(() => unit.value === 'month' ? month.value.replace('-', '年') + '月' : range.value.map(day => day.slice(5).replace('-', '.')).join(' – '))
  const figures = computed(() => attendance.periods[periodKey(...range.value)])

  const load = () => attendance.GETMONTH(...range.value)
  watch(() => periodKey(...range.value), load, { immediate: true })

  function choose(next: PeriodUnit) {
    unit.value = next
    // A distance in weeks means something else in months, so the count starts again.
    distance.value = 0
  }

  function move(by: 1 | -1) {
    // Months stop at the present one, while weeks may run ahead.
    if (unit.value === 'month' && distance.value + by > 0) return toast(translate('attendance.time'))
    distance.value += by
  }

  return { unit, month, name, figures, load, choose, move }
}

function monthsFromNow(text: string): number {
  const [year = 0, month = 0] = text.split('-').map(Number)
  const now = new Date()
  // "2025-11" read in February 2026: -12 + 11 - 1 - 1 = -3.
  return (year - now.getFullYear()) * 12 + month - 1 - now.getMonth()
}

import { daysOf, getSeasonDates } from '@/utils/dates.ts'

export const periods: Record<string, string> = {
  今日: '$TODAY$',
  昨日: '$YESTERDAY$',
  本周: '$THIS_WEEK$',
  上周: '$LAST_WEEK$',
  本月: '$THIS_MONTH$',
  上月: '$LAST_MONTH$',
  本季度: '$THIS_SEASON$',
}

export const ownPeriod = '自定义'
export const periodNames = [...Object.keys(periods), ownPeriod]

/** The first and the last day of a period, for servers that do not know it by its name. */
export const periodDays: Record<string, () => [string, string]> = {
  $TODAY$: () => daysOf('day'),
  $YESTERDAY$: () => daysOf('day', -1),
  $THIS_WEEK$: () => daysOf('week'),
  $LAST_WEEK$: () => daysOf('week', -1),
  $THIS_MONTH$: () => daysOf('month'),
  $LAST_MONTH$: () => daysOf('month', -1),
  $THIS_SEASON$: getSeasonDates,
}

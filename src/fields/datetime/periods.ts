import {
  getLastMonthEndDate, getLastMonthStartDate, getMonthEndDate, getMonthStartDate, getSeasonDates, getTime, getWeekStartDates,
} from '@/utils/dates.ts'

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
  $TODAY$: () => [getTime(0), getTime(0)],
  $YESTERDAY$: () => [getTime(1), getTime(1)],
  $THIS_WEEK$: () => getWeekStartDates(),
  $LAST_WEEK$: () => getWeekStartDates(-1),
  $THIS_MONTH$: () => [getMonthStartDate(), getMonthEndDate()],
  $LAST_MONTH$: () => [getLastMonthStartDate(), getLastMonthEndDate()],
  $THIS_SEASON$: getSeasonDates,
}

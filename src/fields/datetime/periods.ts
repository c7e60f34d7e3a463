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

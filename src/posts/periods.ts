import { post } from './item.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { daysOf, getTime } from '@/utils/dates.ts'

/** What a report can be about, by the server's words: a week begins today. A day is any date. */
export function periodsOf(type: string): Named[] {
  if (type === post.week) {
    return [
      { id: 'lastWeek', name: `${getTime(7)}~${getTime(1)}` },
      { id: 'thisWeek', name: `${getTime(0)}~${getTime(-6)}` },
      { id: 'nextWeek', name: `${getTime(-7)}~${getTime(-13)}` },
    ]
  }
  return type !== post.month ? [] : [
    { id: 'lastMonth', name: daysOf('month', -1).join('~') },
    { id: 'thisMonth', name: daysOf('month').join('~') },
  ]
}

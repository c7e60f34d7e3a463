import { translate } from '@/core/translate.ts'
import { pickDate } from '@/platform/index.ts'
import { timeFormat } from '@/utils/dates.ts'

const minute = 60_000
const day = 24 * 60 * minute

/**
 * Asks when something ends. The first offer leaves colleagues a day, also where an earlier end has passed; what ends this minute
 * is over before they see it.
 */
export function askDeadline(deadline: string) {
  const min = timeFormat(Date.now() + minute, 5)
  const value = deadline >= min ? deadline : timeFormat(Date.now() + day, 5)
  return pickDate({ title: translate('addCommunal.Deadline'), value, fields: 'minute', min })
}

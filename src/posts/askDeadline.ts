import { translate } from '@/core/translate.ts'
import { pickDate } from '@/platform/index.ts'
import { timeFormat } from '@/utils/dates.ts'

const minute = 60_000
const day = 24 * 60 * minute

/** Asks when something ends. The first offer leaves colleagues a day; what ends this minute is over before they see it. */
export const askDeadline = (deadline: string) => pickDate({
  title: translate('addCommunal.Deadline'),
  value: deadline || timeFormat(Date.now() + day, 5),
  fields: 'minute',
  min: timeFormat(Date.now() + minute, 5),
})

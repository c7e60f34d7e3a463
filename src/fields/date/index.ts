import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { pickDate } from '@/platform/index.ts'
import { getDateName, readDate, timeFormat } from '@/utils/dates.ts'

export default {
  stands: 'beside',
  /** Today, whatever the layout says. */
  start: ({ length }) => plainText(timeFormat(Date.now(), length)),
  async choose({ label, length, g_value, g_fieldValue }) {
    const date = await pickDate({ title: label, value: g_fieldValue ?? String(g_value), fields: getDateName(length), clearable: true })
    return date === null ? null : plainText(date)
  },
  /** A formula without an answer leaves the date as it was. */
  enter: (text, { length }) => text ? plainText(readDate(text, length) ?? text) : {},
  mistake: ({ label, g_fieldValue, sentBefore }) =>
    g_fieldValue && g_fieldValue !== sentBefore && !readDate(g_fieldValue) ? `“${label}”不是日期` : undefined,
} satisfies FieldType

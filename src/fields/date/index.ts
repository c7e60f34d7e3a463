/*
 * Keeps a date as one text, shown and stored alike, and narrows lists by a named period or by the
 * user's own days. What is picked, typed or computed goes through `plainText`, so both values
 * change together; `mistake` then checks the stored one.
 */
import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { condition, nothing, within } from '../filters.ts'
import { ownPeriod, periods } from './periods.ts'
import { pickDate } from '@/platform/index.ts'
import { getDateName, readDate, timeFormat } from '@/utils/dates.ts'

export default {
  stands: 'beside',
  filter: {
    control: 'period',
    // "今日" becomes one condition, "=" with "$TODAY$". "自定义" with only a first day becomes one ">="
    // condition, and with neither end it is refused with a message.
    apply(field, choice) {
      const { text, from, to } = choice
      if (!text) return nothing
      if (text === ownPeriod && !from && !to) return `${field.label}值不能为空`
      const conditions = text === ownPeriod ? within(field, choice) : [condition(field, '=', periods[text]!)]
      return {
        conditions: conditions.map(each => ({ ...each, filterType: 'AND' as const })),
        labels: [{ key: field.label, value: text }],
      }
    },
  },
  /** Today, whatever the layout says. */
  start: ({ length }) => plainText(timeFormat(Date.now(), length)),
  // Only null leaves the field alone; an empty text from the picker empties it.
  async choose({ label, length, g_value, g_fieldValue }) {
    const date = await pickDate({ title: label, value: g_fieldValue ?? String(g_value), fields: getDateName(length), clearable: true })
    return date === null ? null : plainText(date)
  },
  /** A formula without an answer leaves the date as it was. */
  enter: (text, { length }) => text ? plainText(readDate(text, length) ?? text) : {},
  // An unreadable date that was stored already does not keep the record from being saved.
  mistake: ({ label, g_fieldValue, sentBefore }) =>
    g_fieldValue && g_fieldValue !== sentBefore && !readDate(g_fieldValue) ? `“${label}”不是日期` : undefined,
} satisfies FieldType

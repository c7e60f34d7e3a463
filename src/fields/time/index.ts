/*
 * Picks a time from columns of two-digit numbers. Each row's index equals its number, so the parts
 * of a time serve directly as the chosen rows.
 */
import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { singlePullDown } from '@/platform/index.ts'

const upTo = (count: number) => Array.from({ length: count }, (_, part) => String(part).padStart(2, '0'))

/** A time of day, "08:30" or "08:30:00"; a `length` of 6 asks for seconds too. */
export default {
  stands: 'beside',
  async choose({ label, length, g_fieldValue }) {
    const columns = [upTo(24), upTo(60), ...Number(length) === 6 ? [upTo(60)] : []]
    const now = new Date()
    // "08:30" gives the rows 8 and 30. A missing part falls back to the present hour or minute,
    // and seconds to 0.
    const given = g_fieldValue ? g_fieldValue.split(':').map(Number) : []
    const chosen = await singlePullDown({
      title: label,
      columns,
      chosen: columns.map((_, index) => given[index] ?? [now.getHours(), now.getMinutes(), 0][index]!),
      clearable: !!g_fieldValue,
    })
    return chosen && plainText(chosen.map((row, index) => columns[index]![row]).join(':'))
  },
} satisfies FieldType

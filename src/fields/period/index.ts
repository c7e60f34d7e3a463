/*
 * Holds two days as one text joined by a comma, which every way of filling the field builds
 * through `contentOf`.
 */
import type { FieldType } from '../fieldType.ts'
import { pickDate } from '@/platform/index.ts'

const contentOf = (days: readonly string[]) => ({ g_value: days.filter(Boolean).join(' 至 '), g_fieldValue: days.filter(Boolean).join() })

/** From one day to another; both are stored, joined by ",". */
export default {
  stands: 'beside',
  merge: ({ fieldValue = '' }) => contentOf(fieldValue.split(',')),
  start: ({ defaultValue = '' }) => contentOf(defaultValue.split(',')),
  enter: text => contentOf(text.split(',')),
  async choose({ label, g_fieldValue = '' }) {
    const [first = '', last = ''] = g_fieldValue.split(',')
    const from = await pickDate({ title: `${label}：开始`, value: first, fields: 'day', clearable: !!first })
    // Null leaves the field as it was; any other empty answer means that the first day was
    // cleared, which empties both.
    if (!from) return from === null ? null : contentOf([])
    // A last day before the new first day gives way to it.
    const to = await pickDate({ title: `${label}：结束`, value: last < from ? from : last, fields: 'day', min: from })
    return to ? contentOf([from, to]) : null
  },
} satisfies FieldType

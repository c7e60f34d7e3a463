/*
 * The number held is the percentage itself, so the sign is cut from what is entered and added
 * again for showing.
 */
import decimal from '../decimal/index.ts'
import type { FieldType } from '../fieldType.ts'
import { rounded } from '@/utils/tools/numbers.ts'

/** Everywhere the number that is shown: 12.5 for 12.5%. */
export default {
  ...decimal,
  enter: text => decimal.enter(text.replace(/[%％]\s*$/, '')),
  show: ({ g_value }) => ({ text: g_value ? `${String(g_value)}%` : '' }),
  send({ g_fieldValue = '' }, inLine) {
    // A text that is no number is sent as empty.
    if (!g_fieldValue || Number.isNaN(Number(g_fieldValue))) return ''
    return inLine ? String(rounded(Number(g_fieldValue), 2)) : g_fieldValue
  },
} satisfies FieldType

import decimal from '../decimal/index.ts'
import type { FieldType } from '../fieldType.ts'

/** Everywhere the number that is shown: 12.5 for 12.5%. */
export default {
  ...decimal,
  enter: text => decimal.enter(text.replace(/[%％]\s*$/, '')),
  show: ({ g_value }) => ({ text: g_value ? `${String(g_value)}%` : '' }),
  send({ g_fieldValue = '' }, inLine) {
    if (!g_fieldValue || Number.isNaN(Number(g_fieldValue))) return ''
    // By its digits: 1.005 times 100 would be a little too small.
    return inLine ? String(Math.round(Number(`${g_fieldValue}e2`)) / 100) : g_fieldValue
  },
} satisfies FieldType

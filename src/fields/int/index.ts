/*
 * A decimal that must be whole: "abc" fails the decimal check first, "2.5" the second, and "2.0"
 * passes.
 */
import decimal, { isNew } from '../decimal/index.ts'
import type { FieldType } from '../fieldType.ts'

export default {
  ...decimal,
  mistake: control => decimal.mistake(control)
    ?? (isNew(control) && !Number.isInteger(Number(control.g_fieldValue)) ? `“${control.label}”请输入整数` : undefined),
} satisfies FieldType

/*
 * Holds a number as text, tidied when entered and checked before it is saved.
 */
import { type FormControl, plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { range } from '../filters.ts'
import { plainNumber } from '@/utils/tools/numbers.ts'

export default {
  isNumber: true,
  filter: range('起始', '截至'),
  keyboard: 'decimal',
  // The stored number is shown, even where the server sends a label.
  merge: ({ fieldValue }) => plainText(fieldValue),
  // What is no number stays as typed, so that `mistake` can refuse it.
  enter: text => plainText(plainNumber(text) ?? text),
  mistake: control => isNew(control) && Number.isNaN(Number(control.g_fieldValue)) ? `“${control.label}”不是数字` : undefined,
} satisfies FieldType

/** What is stored already stays as it is. */
export const isNew = ({ g_fieldValue, sentBefore }: FormControl) => !!g_fieldValue && g_fieldValue !== sentBefore

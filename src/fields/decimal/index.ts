import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'

export default {
  isNumber: true,
  keyboard: 'decimal',
  merge: ({ fieldValue }) => plainText(fieldValue),
} satisfies FieldType

import type { FieldType } from '../fieldType.ts'
import text from '../text/index.ts'

export default {
  ...text,
  merge: ({ fieldValues }) => fieldValues ? {
    g_value: fieldValues.map(({ label }) => label).join(','), g_fieldValue: fieldValues.map(({ fieldValue }) => fieldValue).join(','),
  } : {},
} satisfies FieldType

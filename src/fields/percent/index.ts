import type { FieldType } from '../fieldType.ts'

export default {
  merge: ({ fieldValue }) => ({ g_value: fieldValue }),
  show: ({ g_value }) => ({ text: `${String(g_value)}%` }),
} satisfies FieldType

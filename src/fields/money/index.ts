import type { FieldType } from '../fieldType.ts'
import { range } from '../filters.ts'
import { symbols } from '@/utils/tools/texts.ts'

export default {
  read: value => value === '0' ? '' : symbols(value),
  filter: range('0', '999999'),
  merge: ({ fieldValue }) => ({ g_value: fieldValue }),
  show: ({ g_value }) => ({ text: symbols(String(g_value)) }),
} satisfies FieldType

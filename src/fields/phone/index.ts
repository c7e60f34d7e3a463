import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import { dial } from '@/platform/index.ts'

export default {
  filter: typed('=', 'phone'),
  icon: () => 'icondianhua',
  open: ({ g_value }) => dial(String(g_value)),
} satisfies FieldType

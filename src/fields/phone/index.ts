import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import { dial } from '@/platform/index.ts'
import { isPhoneAvailable } from '@/utils/tools/checks.ts'

export default {
  filter: typed('=', 'phone'),
  icon: () => 'icondianhua',
  open: ({ g_value }) => dial(String(g_value)),
  keyboard: 'tel',
  mistake: ({ g_value }) => isPhoneAvailable(String(g_value)) ? undefined : '手机号码格式不正确',
} satisfies FieldType

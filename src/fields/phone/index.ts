import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import { actionSheet } from '@/platform/index.ts'
import { newCall, placeCall } from '@/utils/calls/call.ts'
import { isPhoneAvailable } from '@/utils/tools/checks.ts'

export default {
  filter: typed('=', 'phone'),
  icon: () => 'icondianhua',
  /** There may be several. */
  async open({ g_value }) {
    const numbers = String(g_value).split(',').filter(Boolean)
    const chosen = numbers.length > 1 ? await actionSheet(numbers) : 0
    if (chosen !== null) await placeCall(newCall(numbers[chosen]!))
  },
  keyboard: 'tel',
  mistake: ({ g_value }) => isPhoneAvailable(String(g_value)) ? undefined : '手机号码格式不正确',
} satisfies FieldType

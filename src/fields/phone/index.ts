import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import { actionSheet, systemName } from '@/platform/index.ts'
import { newCall, placeCall } from '@/utils/calls/call.ts'
import { isPhoneAvailable } from '@/utils/tools/checks.ts'

/** Address books put invisible marks around a number, and keyboards a blank behind it. */
const numberIn = (text: string) => text.replace(/\p{Cf}/gu, '').trim()

/** The iPhone's keypad for phone numbers lacks the minus that follows an area code. */
const hasMinus = systemName() !== 'ios'

export default {
  comparesStored: 'always',
  filter: typed('=', hasMinus ? 'phone' : 'text'),
  icon: () => 'icondianhua',
  /** There may be several. */
  async open({ g_value }) {
    const numbers = String(g_value).split(',').filter(Boolean)
    const chosen = numbers.length > 1 ? await actionSheet(numbers) : 0
    if (chosen !== null) await placeCall(newCall(numbers[chosen]!))
  },
  keyboard: hasMinus ? 'tel' : 'text',
  send: ({ g_fieldValue }) => numberIn(String(g_fieldValue ?? '')),
  mistake: ({ g_value }) => isPhoneAvailable(numberIn(String(g_value))) ? undefined : '手机号码格式不正确',
} satisfies FieldType

import type { FormControl } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import { systemName } from '@/platform/index.ts'
import { callFrom } from '@/utils/calls/call.ts'
import { withoutMarks } from '@/utils/calls/numbers.ts'
import { isPhoneAvailable } from '@/utils/tools/checks.ts'

/** The iPhone's keypad for phone numbers lacks the minus that follows an area code. */
const hasMinus = systemName() !== 'ios'

const send = ({ g_fieldValue }: FormControl) => withoutMarks(String(g_fieldValue ?? ''))

/** Imported numbers look as they like: whoever changes something else, or chooses their customer, need not mend them. */
const isStored = (control: FormControl) => !!control.filledBy || send(control) === control.sentBefore

export default {
  comparesStored: 'always',
  filter: typed('=', hasMinus ? 'phone' : 'text'),
  icon: () => 'icondianhua',
  open: ({ g_value }) => callFrom(String(g_value)),
  keyboard: hasMinus ? 'tel' : 'text',
  send,
  mistake: control => isStored(control) || isPhoneAvailable(withoutMarks(String(control.g_value))) ? undefined : '手机号码格式不正确',
} satisfies FieldType

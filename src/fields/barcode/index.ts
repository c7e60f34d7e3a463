import type { FieldType } from '../fieldType.ts'
import { get_qrcode } from '@/utils/tools/addresses.ts'

/** The server may have drawn the code already. */
export default {
  merge: ({ label = '' }) => ({ g_value: label.includes('/qrcode/gen') ? label : get_qrcode(label) }),
  show: ({ g_value }) => ({ pictures: [String(g_value)] }),
} satisfies FieldType

import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { get_qrcode } from '@/utils/tools/addresses.ts'

/** The picture of a code; the server may have drawn it already. */
export default {
  start: () => ({ ...plainText(), desc: '保存后自动生成二维码' }),
  merge: ({ label = '' }) => ({ g_value: !label || label.includes('/qrcode/gen') ? label : get_qrcode(label) }),
  show: ({ g_value }) => ({ pictures: g_value ? [String(g_value)] : [] }),
  isOwn: true,
} satisfies FieldType

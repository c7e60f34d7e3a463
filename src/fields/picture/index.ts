import type { FieldType } from '../fieldType.ts'
import { addressesIn, pictureMark } from '../files.ts'

export default {
  pictures: value => value === '[]' ? [] : addressesIn(value, pictureMark),
  merge: ({ label, fieldValue = '' }) => ({ g_value: addressesIn(label || fieldValue, pictureMark) }),
  show: ({ g_value }) => ({ pictures: g_value as string[] }),
} satisfies FieldType

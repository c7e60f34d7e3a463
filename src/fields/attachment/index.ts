import type { FieldType } from '../fieldType.ts'
import { addressesIn, fileMark } from '../files.ts'

export default {
  merge: ({ label, fieldValue = '', attFileSizes = '' }) =>
    ({ g_value: addressesIn(label || fieldValue, fileMark), fileSize: attFileSizes.split(fileMark) }),
  show: ({ g_value, fileSize }) =>
    ({ files: (g_value as string[]).map((address, index) => ({ address, size: fileSize?.[index] })) }),
} satisfies FieldType

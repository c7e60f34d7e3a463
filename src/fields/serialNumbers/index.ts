import type { FieldType } from '../fieldType.ts'
import { askPart } from '@/platform/index.ts'

/** The quantity of a product that is kept by serial numbers: it is not typed, but counted. */
export default {
  isNumber: true,
  isOwn: true,
  start: () => ({ g_value: '', g_fieldValue: '', serialData: undefined }),
  choose: control => askPart(() => import('./SerialSheet.vue'), { control }),
  mistake: ({ g_fieldValue, serialData }) => g_fieldValue && !serialData ? '请添加序列号' : undefined,
} satisfies FieldType

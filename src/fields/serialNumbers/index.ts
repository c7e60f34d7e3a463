import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { joinEntries } from './entries.ts'
import { askPart } from '@/platform/index.ts'

/** The quantity of a product that is kept by serial numbers: it is not typed, but counted. */
export default {
  isNumber: true,
  isOwn: true,
  start: () => ({ g_value: '', g_fieldValue: '', serialData: undefined }),
  merge: ({ fieldValue, serialData }) => ({ ...plainText(fieldValue), serialData }),
  choose: control => askPart(() => import('./SerialSheet.vue'), { control }),
  /** Other numbers may be as many. */
  send: ({ g_fieldValue = '', serialData = '' }, inLine) => inLine ? g_fieldValue : serialData,
  mistake: ({ g_fieldValue, serialData }) => g_fieldValue && !serialData ? '请添加序列号' : undefined,
  join({ serialData: mine }, { serialData: stored }, before) {
    const entries = joinEntries(before, mine, stored)
    return { ...plainText(String(entries.length)), serialData: JSON.stringify(entries) }
  },
} satisfies FieldType

/*
 * Free text that can be opened as a link; an address without a scheme is opened with https.
 */
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import { openOutside, toast } from '@/platform/index.ts'

export default {
  filter: typed('cl'),
  icon: () => 'iconlianjie1',
  keyboard: 'url',
  open({ g_value }) {
    const address = String(g_value).trim()
    if (!openOutside(/^\w+:/.test(address) ? address : `https://${address}`)) toast('这个链接无法打开')
  },
} satisfies FieldType

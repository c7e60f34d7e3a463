import type { FieldType } from '../fieldType.ts'
import reference from '../reference/index.ts'

/** People; lines of documents keep their names. */
export default {
  start: reference.start,
  enter: reference.enter,
  send: ({ g_value, g_fieldValue = '' }, inLine) => inLine ? String(g_value).trim() : g_fieldValue,
} satisfies FieldType

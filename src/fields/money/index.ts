/*
 * A decimal field whose number passes through `symbols` before it is read, with a filter set up
 * from 0 to 999999.
 */
import decimal from '../decimal/index.ts'
import type { FieldType } from '../fieldType.ts'
import { range } from '../filters.ts'
import { symbols } from '@/utils/tools/texts.ts'

export default {
  ...decimal,
  stands: 'beside',
  read: value => value === '0' ? '' : symbols(value),
  filter: range('0', '999999'),
  show: ({ g_value }) => ({ text: symbols(String(g_value)) }),
} satisfies FieldType

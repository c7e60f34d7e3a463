/*
 * Does all that a date does, except at the start: the layout's default counts, and "$NOW$" becomes
 * the current time.
 */
import { plainText } from '../control.ts'
import date from '../date/index.ts'
import type { FieldType } from '../fieldType.ts'
import { timeFormat } from '@/utils/dates.ts'

export default {
  ...date,
  start: ({ length, defaultValue }) => plainText(defaultValue === '$NOW$' ? timeFormat(Date.now(), length) : defaultValue),
} satisfies FieldType

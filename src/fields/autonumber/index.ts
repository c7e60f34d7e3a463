/*
 * Lists find such a number by exact match; a copy starts without it.
 */
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'

export default { filter: typed('='), keyboard: 'text', isOwn: true } satisfies FieldType

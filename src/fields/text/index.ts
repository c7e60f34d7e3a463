/*
 * Free text, made of nothing but a filter and a keyboard.
 */
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'

export default { filter: typed('cl'), keyboard: 'text' } satisfies FieldType

/*
 * A phone field whose filter and keyboard are the same on every system.
 */
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import phone from '../phone/index.ts'

export default { ...phone, filter: typed('=', 'phone'), keyboard: 'tel' } satisfies FieldType

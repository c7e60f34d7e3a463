/*
 * Free text like that of the text field, but with the keyboard for lines.
 */
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'

export default { filter: typed('cl'), keyboard: 'lines', stands: 'below' } satisfies FieldType

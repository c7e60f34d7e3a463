import type { FieldType } from '../fieldType.ts'

/** A code by which the form finds the record of another field. */
export default { keyboard: 'text', stands: 'beside' } satisfies FieldType

/*
 * Typed as plain text, with no check of its form.
 */
import type { FieldType } from '../fieldType.ts'

export default { keyboard: 'text' } satisfies FieldType

import picture from '../picture/index.ts'
import type { FieldType } from '../fieldType.ts'

/** A name written by hand, stored as a picture; it belongs to what was signed. */
export default { ...picture, isOwn: true } satisfies FieldType

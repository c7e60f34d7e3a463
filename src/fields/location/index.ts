import type { FieldType } from '../fieldType.ts'

/** The address stands in front of its coordinates. */
export default { read: value => value.split('$$')[0]! } satisfies FieldType

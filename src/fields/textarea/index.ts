import type { FieldType } from '../fieldType.ts'

export default { keyboard: 'lines' } satisfies FieldType

import type { FieldType } from '../fieldType.ts'
import { range } from '../filters.ts'

export default { filter: range('起始', '截至') } satisfies FieldType

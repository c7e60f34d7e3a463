import type { FieldType } from '../fieldType.ts'
import { range } from '../filters.ts'
import decimal from '../decimal/index.ts'

export default { ...decimal, filter: range('起始', '截至') } satisfies FieldType

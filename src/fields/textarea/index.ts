import type { FieldType } from '../fieldType.ts'

export default { keyboard: 'lines', stands: 'below' } satisfies FieldType

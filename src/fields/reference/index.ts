import type { FieldType } from '../fieldType.ts'
import { condition, nothing } from '../filters.ts'

export default {
  filter: {
    control: 'record',
    apply: (field, { id, text = '' }) =>
      id ? { conditions: [condition(field, '=', id)], labels: [{ key: field.label, value: text }] } : nothing,
  },
} satisfies FieldType

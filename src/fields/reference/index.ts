import type { FieldType } from '../fieldType.ts'
import { condition, nothing } from '../filters.ts'

/** What has no page of its own. */
const pageless = ['User', 'BusinessUnit', 'AuditFlowStep', 'Conference', 'Subject', 'Area']

export default {
  filter: {
    control: 'record',
    apply: (field, { id, text = '' }) =>
      id ? { conditions: [condition(field, '=', id)], labels: [{ key: field.label, value: text }] } : nothing,
  },
  icon: ({ to, g_fieldValue }) => to && g_fieldValue && !pageless.includes(to) ? 'iconbianzubeifen' : undefined,
} satisfies FieldType

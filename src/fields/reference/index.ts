/*
 * Holds one other record, its name in `g_value` and its id in `g_fieldValue`. Filters compare the
 * id, while the name serves only for reading.
 */
import type { FieldType } from '../fieldType.ts'
import { condition, nothing } from '../filters.ts'
import { findNamed } from './findNamed.ts'

/** What has no page of its own. */
const pageless = ['User', 'BusinessUnit', 'AuditFlowStep', 'Conference', 'Subject', 'Area']

export default {
  stands: 'beside',
  comparesStored: 'usually',
  filter: {
    control: 'record',
    // A text without an id sets no condition.
    apply: (field, { id, text = '' }) =>
      id ? { conditions: [condition(field, '=', id)], labels: [{ key: field.label, value: text }] } : nothing,
  },
  icon: ({ to, g_fieldValue }) => to && g_fieldValue && !pageless.includes(to) ? 'iconbianzubeifen' : undefined,
  understand: (text, control) => findNamed([text], control),
  start: ({ defaultValue = '', defaultValueLabel = '' }) => ({ g_value: defaultValueLabel, g_fieldValue: defaultValue }),
  /** Formulas name a record as "name@@id", or by its id alone. */
  enter(text) {
    const [name, id] = text.split('@@')
    return id === undefined ? { g_value: '', g_fieldValue: text } : { g_value: name, g_fieldValue: id }
  },
} satisfies FieldType

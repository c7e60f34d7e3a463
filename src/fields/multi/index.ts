import type { FieldType } from '../fieldType.ts'
import { condition, options } from '../filters.ts'

/** A record may have several options: it has to have all chosen ones. */
export default {
  tags: value => value.split(','),
  filter: options((field, chosen) => chosen.map(label => condition(field, 'cl', label))),
  show: ({ g_value }) => ({ tags: String(g_value).split(',').map(label => ({ label })) }),
} satisfies FieldType

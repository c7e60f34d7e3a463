import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { condition, options } from '../filters.ts'

/** A record may have several options: it has to have all chosen ones. */
export default {
  stands: 'below',
  tags: value => value.split(','),
  filter: options((field, chosen) => chosen.map(label => condition(field, 'cl', label))),
  merge: ({ label, fieldValue }) => plainText(label || fieldValue),
  show: ({ g_value }) => ({ tags: g_value ? String(g_value).split(',').map(label => ({ label })) : [] }),
  /** Names, in any order. */
  enter(text, { g_multiOptions = [] }) {
    const names = text.split(',')
    return plainText(g_multiOptions.filter(name => names.includes(name)).join(','))
  },
} satisfies FieldType

import { type FieldValue, type FormControl, plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { condition, options } from '../filters.ts'

/** Most fields store the names of what was chosen; where options have values, these are stored. */
function choice({ g_multiOptions = [], g_pickListOptions = [] }: FormControl, text = ''): FieldValue {
  const chosen = text.split(',')
  if (!g_pickListOptions.length) return plainText(g_multiOptions.filter(name => chosen.includes(name)).join(','))
  const found = g_pickListOptions.filter(({ lable, value }) => chosen.includes(value) || chosen.includes(lable))
  return { g_value: found.map(({ lable }) => lable).join(','), g_fieldValue: found.map(({ value }) => value).join(',') }
}

/** A record may have several options: it has to have all chosen ones. */
export default {
  stands: 'below',
  tags: value => value.split(','),
  filter: options((field, chosen) => chosen.map(label => condition(field, 'cl', label))),
  merge: ({ label, fieldValue }, control) => control.g_pickListOptions?.length ? choice(control, fieldValue) : plainText(label || fieldValue),
  show: ({ g_value }) => ({ tags: g_value ? String(g_value).split(',').map(label => ({ label })) : [] }),
  start: control => control.g_pickListOptions?.length ? choice(control, control.defaultValue) : plainText(control.defaultValue),
  /** Names, in any order. */
  enter: (text, control) => choice(control, text),
} satisfies FieldType

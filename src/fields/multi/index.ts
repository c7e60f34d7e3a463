import { type FieldValue, type FormControl, plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { condition, options } from '../filters.ts'
import { joinChosen } from '../joinChosen.ts'

/** Most fields store the names of what was chosen; where options have values, these are stored. */
export const storesValues = ({ g_multiOptions, g_pickListOptions }: FormControl) => !g_multiOptions?.length && !!g_pickListOptions?.length

function choice(control: FormControl, text = ''): FieldValue {
  const { g_multiOptions = [], g_pickListOptions = [] } = control
  const chosen = text.split(',')
  if (!storesValues(control)) return plainText(g_multiOptions.filter(name => chosen.includes(name)).join(','))
  // The name of one may be the value of another.
  const byValue = g_pickListOptions.filter(({ value }) => chosen.includes(value))
  const found = byValue.length ? byValue : g_pickListOptions.filter(({ lable }) => chosen.includes(lable))
  return { g_value: found.map(({ lable }) => lable).join(','), g_fieldValue: found.map(({ value }) => value).join(',') }
}

/** A record may have several options: it has to have all chosen ones. */
export default {
  stands: 'below',
  tags: value => value.split(','),
  filter: options((field, chosen) => chosen.map(label => condition(field, 'cl', label))),
  merge({ label, fieldValue }, control) {
    const held = storesValues(control) && choice(control, fieldValue)
    // What is no option any more is still what the record has.
    return held && held.g_value ? held : plainText(label || fieldValue)
  },
  show: ({ g_value }) => ({ tags: g_value ? String(g_value).split(',').map(label => ({ label })) : [] }),
  start: control => storesValues(control) ? choice(control, control.defaultValue) : plainText(control.defaultValue),
  /** Values where these are stored, or else names, in any order. */
  enter: (text, control) => choice(control, text),
  join: joinChosen,
} satisfies FieldType

/*
 * Holds several records as two texts joined by commas, names and ids in the same order. It shares
 * `enter` with the single reference, but filters like a text field.
 */
import { type FieldValue, plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { joinChosen } from '../joinChosen.ts'
import { findNamed } from '../reference/findNamed.ts'
import reference from '../reference/index.ts'
import text from '../text/index.ts'
import { askPart } from '@/platform/index.ts'

export default {
  stands: 'beside',
  comparesStored: 'always',
  filter: text.filter,
  // Starts empty, whatever default the control has.
  start: () => plainText(),
  merge: ({ fieldValues }) => fieldValues ? {
    g_value: fieldValues.map(({ label }) => label).join(','), g_fieldValue: fieldValues.map(({ fieldValue }) => fieldValue).join(','),
  } : {},
  enter: reference.enter,
  // Each piece between commas is looked up as a name or id of its own.
  understand: (text, control) => findNamed(text.split(','), control),
  choose: control => askPart<FieldValue>(() => import('../reference/ReferencePicker.vue'), { control }),
  join: joinChosen,
} satisfies FieldType

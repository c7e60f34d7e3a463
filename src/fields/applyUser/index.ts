/*
 * Lets the user pick people, units and roles, keeping names in g_value and ids in g_fieldValue,
 * both in the order chosen. The marker for the whole company is swapped on the way into the picker
 * and back on the way out.
 */
import { type FieldValue, plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { joinChosen } from '../joinChosen.ts'
import reference from '../reference/index.ts'
import text from '../text/index.ts'
import { askPeople, wholeCompany } from '@/utils/choosePeople.ts'

/** Stands among the stored ids for the whole company. */
const everybody = '999-999-999-999-999-999-999-999-999-9999'

/** People, units and roles; lines of documents keep their names. */
export default {
  filter: text.filter,
  start: reference.start,
  enter: reference.enter,
  send: ({ g_value, g_fieldValue = '' }, inLine) => inLine ? String(g_value).trim() : g_fieldValue,
  async choose({ label, g_fieldValue = '' }): Promise<FieldValue | null> {
    const ticked = g_fieldValue.replace(everybody, wholeCompany).split(',').filter(Boolean)
    const answer = await askPeople({ title: label, ticked, company: true })
    // No answer gives null, whereas an answer with nobody chosen gives an empty value; callers can
    // tell the two apart.
    if (!answer) return null
    const { chosen } = answer
    return chosen.length ? {
      g_value: chosen.map(({ name }) => name).join(', '),
      g_fieldValue: chosen.map(({ id }) => id === wholeCompany ? everybody : id).join(),
    } : plainText()
  },
  join: joinChosen,
} satisfies FieldType

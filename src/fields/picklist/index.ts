/*
 * Holds one option of a list, its label in `g_value` and its value in `g_fieldValue`. Whether an
 * option comes from the server, a default, the picker or an entered text, it is looked up in
 * `g_pickListOptions` and handed to `choice`, which sets both texts together, or empties both when
 * it gets no option.
 */
import { type FieldValue, plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { condition, options } from '../filters.ts'
import { singlePullDown } from '@/platform/index.ts'
import type { PickListOption } from '@/services/universal/entities.ts'

const choice = (option?: PickListOption): FieldValue =>
  option ? { g_value: option.lable, g_fieldValue: option.value } : plainText()

/** A record has one of the options: any of the chosen ones matches. */
export default {
  stands: 'beside',
  comparesStored: 'usually',
  tags: value => [value],
  filter: options((field, chosen) => {
    // The filter offers labels but records are compared by value, so labels are translated first.
    const values = chosen.map(label => field.list?.find(option => option.label === label)?.value)
    return [condition(field, '=', values.join(','))]
  }),
  merge({ fieldValue }, { g_pickListOptions = [] }) {
    const option = g_pickListOptions.find(({ value }) => value === fieldValue)
    // A stored value that is no option gives no content at all, rather than an empty one.
    return option ? choice(option) : {}
  },
  show: ({ g_value, g_pickListOptions = [] }) => {
    const label = String(g_value)
    return { tags: label ? [{ label, color: g_pickListOptions.find(({ lable }) => lable === label)?.color }] : [] }
  },
  start({ g_pickListOptions = [], defaultValue }) {
    // Of several options marked as default the last one counts; with none marked, the field starts
    // empty.
    if (!defaultValue) return choice(g_pickListOptions.findLast(({ isDefault }) => isDefault === 'Y'))
    // The default value is kept even if no option has it yet; its label is empty then.
    return { ...choice(g_pickListOptions.find(({ value }) => value === defaultValue)), g_fieldValue: defaultValue }
  },
  async choose(control) {
    if (!control.g_pickListOptions?.length && await control.findOptions?.() === null) return null
    // Read only now, because `findOptions` may have put the options on the control.
    const { label, g_fieldValue, g_pickListOptions = [] } = control
    const chosen = await singlePullDown({
      title: label,
      columns: [g_pickListOptions.map(({ lable }) => lable)],
      chosen: [Math.max(0, g_pickListOptions.findIndex(({ value }) => value === g_fieldValue))],
      clearable: true,
    })
    // An answer without a row looks up index -1, which finds nothing, so `choice` empties the
    // field. Null passes through as no change.
    return chosen && choice(g_pickListOptions[chosen[0] ?? -1])
  },
  /** The value of an option, or else its label; any other text changes nothing. */
  enter(text, { g_pickListOptions = [] }) {
    if (!text) return choice()
    const option = g_pickListOptions.find(({ value }) => value === text) ?? g_pickListOptions.find(({ lable }) => lable === text)
    return option ? choice(option) : {}
  },
  /** Options are named by label, or else counted from 0. */
  understand: (text, { g_pickListOptions = [] }) =>
    text && ((g_pickListOptions.find(({ lable }) => lable === text) ?? g_pickListOptions[Number(text)])?.value ?? text),
} satisfies FieldType

import type { FieldType } from '../fieldType.ts'
import { condition, options } from '../filters.ts'

/** A record has one of the options: any of the chosen ones matches. */
export default {
  tags: value => [value],
  filter: options((field, chosen) => {
    const values = chosen.map(label => field.list?.find(option => option.label === label)?.value)
    return [condition(field, '=', values.join(','))]
  }),
  merge({ fieldValue }, { g_pickListOptions = [] }) {
    const option = g_pickListOptions.find(({ value }) => value === fieldValue)
    return option ? { g_value: option.lable } : {}
  },
  show: ({ g_value, g_pickListOptions = [] }) => {
    const label = String(g_value)
    return { tags: [{ label, color: g_pickListOptions.find(({ lable }) => lable === label)?.color }] }
  },
} satisfies FieldType

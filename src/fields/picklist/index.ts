import type { FieldType } from '../fieldType.ts'
import { condition, options } from '../filters.ts'

/** A record has one of the options: any of the chosen ones matches. */
export default {
  tags: value => [value],
  filter: options((field, chosen) => {
    const values = chosen.map(label => field.list?.find(option => option.label === label)?.value)
    return [condition(field, '=', values.join(','))]
  }),
} satisfies FieldType

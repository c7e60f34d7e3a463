import { plainText } from '../control.ts'
import date from '../date/index.ts'
import type { FieldType } from '../fieldType.ts'
import { condition, nothing, within } from '../filters.ts'
import { ownPeriod, periods } from './periods.ts'
import { timeFormat } from '@/utils/dates.ts'

export default {
  ...date,
  start: ({ length, defaultValue }) => plainText(defaultValue === '$NOW$' ? timeFormat(Date.now(), length) : defaultValue),
  filter: {
    control: 'period',
    apply(field, choice) {
      const { text, from, to } = choice
      if (!text) return nothing
      if (text === ownPeriod && !from && !to) return `${field.label}值不能为空`
      const conditions = text === ownPeriod ? within(field, choice) : [condition(field, '=', periods[text]!)]
      return {
        conditions: conditions.map(each => ({ ...each, filterType: 'AND' as const })),
        labels: [{ key: field.label, value: text }],
      }
    },
  },
} satisfies FieldType

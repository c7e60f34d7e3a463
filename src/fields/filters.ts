import type { FilterCondition, FilterOperator } from '@/core/condition.ts'
import type { SearchField } from '@/services/universal/lists.ts'
import { plainNumber } from '@/utils/tools/numbers.ts'

/** What a user chose for one field of a filter. */
export interface FilterChoice {
  /** What they typed, or the name of the record or period that they picked. */
  text?: string
  /** Id of the picked record. */
  id?: string
  /** Labels of the chosen options. */
  options?: string[]
  /** The ends of a range of numbers or days. */
  from?: string
  to?: string
}

/** One choice as text. */
export interface FilterLabel {
  key: string
  value: string
}

export interface AppliedFilter {
  conditions: FilterCondition[]
  labels: FilterLabel[]
}

export interface FilterKind {
  /** What the user chooses with. */
  control: 'text' | 'phone' | 'longText' | 'range' | 'period' | 'record' | 'options'
  /** What the empty ends of a range say. */
  hints?: [from: string, to: string]
  /** What the choice asks of the server, and how it reads; or, as a text, why it cannot be applied. */
  apply(field: SearchField, choice: FilterChoice): AppliedFilter | string
}

export const nothing: AppliedFilter = { conditions: [], labels: [] }

export const condition = ({ name, type }: SearchField, operator: FilterOperator, value: string): FilterCondition =>
  ({ fieldName: name, operator, value, type })

export const typed = (operator: FilterOperator, control: FilterKind['control'] = 'text'): FilterKind => ({
  control,
  apply(field, choice) {
    const text = choice.text?.trim()
    return text ? { conditions: [condition(field, operator, text)], labels: [{ key: field.label, value: text }] } : nothing
  },
})

/** A range may lack one of its ends. */
export const within = (field: SearchField, { from, to }: FilterChoice): FilterCondition[] =>
  [...from ? [condition(field, '>=', from)] : [], ...to ? [condition(field, '<=', to)] : []]

export const range = (...hints: [string, string]): FilterKind => ({
  control: 'range',
  hints,
  apply(field, choice) {
    const [from = '', to = ''] = [choice.from, choice.to].map(text => text && (plainNumber(text) ?? text))
    if (parseInt(from) > parseInt(to)) return '截至值要小于起始值'
    const ends = [{ key: `${field.label}起始值`, value: from }, { key: `${field.label}截至值`, value: to }]
    return { conditions: within(field, { from, to }), labels: ends.filter(({ value }) => value) }
  },
})

/** The choice of some options out of several. */
export const options = (conditionsOf: (field: SearchField, chosen: string[]) => FilterCondition[]): FilterKind => ({
  control: 'options',
  apply: (field, { options: chosen = [] }) => chosen.length
    ? { conditions: conditionsOf(field, chosen), labels: [{ key: field.label, value: chosen.join(',') }] }
    : nothing,
})

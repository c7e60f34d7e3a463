import type { FilterCondition } from '@/core/condition.ts'
import type { ListCategory } from '@/services/universal/lists.ts'

const category = (filterName: string, filters: FilterCondition[] = []): ListCategory =>
  ({ filterName, filter: { type: 'AND', filters, children: [] } })

const everything = category('全部')

const thisWeek: ListCategory = {
  ...category('本周客户', [
    { fieldName: 'createdOn', operator: '=', value: '$THIS_WEEK$', type: 'datetime', filterType: 'AND' },
  ]),
  isDefault: true,
}

const disabled = (filterName: string, value: string) =>
  category(filterName, [{ fieldName: 'isDisabled', operator: '=', value }])

const applied = (filterName: string, value: string) =>
  category(filterName, [{ fieldName: 'applyStatus', operator: '=', value, type: 'picklist', filterType: 'AND' }])

/** Entities whose categories the client knows itself; the server may add more. */
const builtIn: Record<string, ListCategory[]> = {
  User: [{ ...disabled('在职', '0'), isDefault: true }, disabled('停用', '1')],
  AccountPool: [applied('未申领', '$NULL$'), applied('已申领', '$NOT_NULL$')],
}

export const hasOwnCategories = (entity: string) => entity in builtIn

/** What the strip above a list offers. `ofThisWeek`: the customers of this week were asked for. */
export const categoryStrip = (entity: string, served: readonly ListCategory[] = [], ofThisWeek = false): ListCategory[] => [
  everything,
  ...ofThisWeek && entity === 'Account' ? [thisWeek] : [],
  ...served,
  ...builtIn[entity] ?? [],
]

/** The category that came with an address; one that cannot be read is none. */
export function readCategory(text: string | undefined): ListCategory | undefined {
  try {
    return text ? JSON.parse(text) as ListCategory : undefined
  } catch {
    return undefined
  }
}

export interface Choice {
  name: string
  /** How many there were: when categories come or go, the choice ends. */
  among: number
}

/** The position of the chosen category; before there was a choice, that of the default. */
export function chosenCategory(strip: readonly ListCategory[], choice?: Choice): number {
  const index = choice
    ? strip.findIndex(({ filterName }) => choice.among === strip.length && choice.name === filterName)
    : strip.findIndex(({ isDefault }) => isDefault)
  return Math.max(0, index)
}

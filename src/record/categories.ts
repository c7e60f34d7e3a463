import type { FilterCondition } from '@/core/condition.ts'
import type { ListCategory } from '@/services/universal/lists.ts'

/** An entry of a list's category strip. */
export interface Category extends ListCategory {
  choose: boolean
}

const category = (filterName: string, filters: FilterCondition[] = []): ListCategory =>
  ({ filterName, filter: { type: 'AND', filters, children: [] } })

const everything = category('全部')

export const onlyEverything = (): Category[] => [{ ...everything, choose: true }]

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

interface Opening {
  entity: string
  /** The customers of this week were asked for. */
  is_type?: boolean
}

const strip = (entries: readonly ListCategory[], { entity, is_type }: Opening): ListCategory[] => [
  everything,
  ...is_type && entity === 'Account' ? [thisWeek] : [],
  ...entries,
  ...builtIn[entity] ?? [],
]

const choose = (categories: ListCategory[], isChosen: (category: ListCategory) => unknown): Category[] => {
  const chosen = categories.find(isChosen) ?? categories[0]
  return categories.map(each => ({ ...each, choose: each === chosen }))
}

/** The strip of a list that opens. */
export const firstCategories = (entries: readonly ListCategory[], opening: Opening) =>
  choose(strip(entries, opening), ({ isDefault }) => isDefault)

/** The strip after a refresh: the choice stays, unless categories came or went. */
export function nextCategories(entries: readonly ListCategory[], opening: Opening, present: readonly Category[]): Category[] {
  const categories = strip(entries, opening)
  const name = present.findLast(each => each.choose)?.filterName
  return choose(categories, ({ filterName }) => categories.length === present.length && filterName === name)
}

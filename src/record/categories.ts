import type { FilterCondition, ListCategory } from '@/core/records.ts'

const category = (filterName: string, gClass: string, filters: FilterCondition[] = []): ListCategory =>
  ({ filterName, gClass, choose: false, filter: { type: 'AND', filters, children: [] } })

const everything = (gClass: string) => category('全部', gClass)

export const onlyEverything = (): ListCategory[] => [{ ...everything('c00101'), choose: true }]

const thisWeek = (): ListCategory => ({
  ...category('本周客户', 'c00001', [
    { fieldName: 'createdOn', operator: '=', value: '$THIS_WEEK$', type: 'datetime', filterType: 'AND' },
  ]),
  isDefault: true,
})

const disabled = (filterName: string, value: string) =>
  category(filterName, `c00000${value}`, [{ fieldName: 'isDisabled', operator: '=', value }])

const applied = (filterName: string, index: number, value: string) => category(filterName, `c00000${index}`, [
  { fieldName: 'applyStatus', operator: '=', value, type: 'picklist', filterType: 'AND' },
])

/** Entities whose categories the client knows itself; the server may add more. */
const builtIn: Record<string, () => ListCategory[]> = {
  User: () => [{ ...disabled('在职', '0'), isDefault: true }, disabled('停用', '1')],
  AccountPool: () => [applied('未申领', 0, '$NULL$'), applied('已申领', 1, '$NOT_NULL$')],
}

export const hasOwnCategories = (entity: string) => entity in builtIn

interface Opening {
  entity: string
  /** The customers of this week were asked for. */
  is_type?: boolean
}

function strip(entries: readonly ListCategory[], { entity, is_type }: Opening): ListCategory[] {
  return [
    everything(`c00${entries.length}`),
    ...is_type && entity === 'Account' ? [thisWeek()] : [],
    ...entries.map((entry, index): ListCategory => ({ ...entry, choose: false, gClass: `c00${index}` })),
    ...builtIn[entity]?.() ?? [],
  ]
}

const choose = (categories: ListCategory[], isChosen: (category: ListCategory) => unknown) => {
  const chosen = categories.find(isChosen) ?? categories[0]
  return categories.map(each => ({ ...each, choose: each === chosen }))
}

/** The strip of a list that opens. */
export const firstCategories = (entries: readonly ListCategory[], opening: Opening) =>
  choose(strip(entries, opening), ({ isDefault }) => isDefault)

/** The strip after a refresh: the choice stays, unless categories came or went. */
export function nextCategories(
  entries: readonly ListCategory[], opening: Opening, present: readonly ListCategory[],
): ListCategory[] {
  const categories = strip(entries, opening)
  const name = present.findLast(each => each.choose)?.filterName
  return choose(categories, ({ filterName }) => categories.length === present.length && filterName === name)
}

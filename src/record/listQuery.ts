import type { Category } from './categories.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'

export interface ColumnSort {
  sortField: string
  showName: string
  choose: boolean
  ascending: 'none' | 'true' | 'false'
}

/** Customers of a pool are listed with the pool. */
const inNoPool: FilterCondition = { fieldName: 'owningHighSea', type: 'reference', operator: '=', value: '$NULL$', filterType: 'AND' }

/** Lists that read best by something else than their newest record. */
const firstSort: Record<string, string> = { e__szmx: 'c__OperateTime' }

interface QueryParts {
  entity: string
  categories: readonly Category[]
  screenFilters: readonly FilterCondition[]
  /** The caller's own conditions. */
  classFieldName?: Partial<FilterGroup>
}

/** The condition of a list query. What it is made of stays as it is: the next query uses it again. */
export function listCondition({ entity, categories, screenFilters, classFieldName }: QueryParts) {
  const category = categories.find(({ choose }) => choose)
  const group: FilterGroup = { type: 'AND', filters: [], ...category?.filter, children: category?.filter?.children ?? [] }
  return {
    group: classFieldName?.children?.length ? { ...group, children: classFieldName.children } : group,
    extra: [...screenFilters, ...entity === 'Account' ? [inNoPool] : [], ...classFieldName?.filters ?? []],
  }
}

export function listSort(entity: string, column: ColumnSort | ''): { field: string; ascending: boolean | '' } {
  if (!column) return { field: firstSort[entity] ?? '', ascending: '' }
  return { field: column.sortField, ascending: column.ascending === 'none' ? '' : column.ascending === 'true' }
}

import { builtIn } from '../entity/builtIn.ts'
import type { Order } from './orders.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'

export const listOrder = (entity: string, order?: Order): { name: string; ascending: boolean | '' } =>
  order ?? { name: builtIn(entity).order ?? '', ascending: '' }

interface QueryParts {
  entity: string
  /** The group of the chosen category. */
  category?: FilterGroup
  chosen: readonly FilterCondition[]
  /** The page's own conditions. */
  within?: readonly FilterCondition[]
}

/** The condition of a list query. What it is made of stays as it is: the next query uses it again. */
export function listCondition({ entity, category, chosen, within = [] }: QueryParts) {
  const group: FilterGroup = { type: 'AND', filters: [], children: [], ...category }
  return { group, extra: [...chosen, ...builtIn(entity).conditions ?? [], ...within] }
}

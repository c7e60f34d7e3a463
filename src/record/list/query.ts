/*
 * Supplies the two halves of a list query, its order and its condition, by joining what the user
 * chose with what `builtIn` knows of the entity.
 */
import { builtIn } from '../entity/builtIn.ts'
import type { Order } from './orders.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'

/**
 * An order the user chose wins whole; otherwise the direction is the empty string, not false,
 * which would mean descending.
 */
export const listOrder = (entity: string, order?: Order): { name: string; ascending: boolean | '' } =>
  order ?? { name: builtIn(entity).order ?? '', ascending: '' }

interface QueryParts {
  entity: string
  category?: FilterGroup
  chosen: readonly FilterCondition[]
  within?: readonly FilterCondition[]
}

/** Changes none of its parts: the next query uses them again. */
export function listCondition({ entity, category, chosen, within = [] }: QueryParts) {
  // The category's own keys override these defaults. The copy is shallow: its arrays are still the
  // category's, so they must not be pushed to.
  const group: FilterGroup = { type: 'AND', filters: [], children: [], ...category }
  return { group, extra: [...chosen, ...builtIn(entity).conditions ?? [], ...within] }
}

import { builtIn } from '../entity/builtIn.ts'
import type { ListCategory } from '@/services/universal/lists.ts'

const everything: ListCategory = { filterName: '全部', filter: { type: 'AND', filters: [], children: [] } }

export const categoryStrip = (entity: string, served: readonly ListCategory[] = [], ofThisWeek = false): ListCategory[] => [
  everything,
  ...ofThisWeek ? builtIn(entity).ofThisWeek ?? [] : [],
  ...served,
  ...builtIn(entity).categories ?? [],
]

export interface Choice {
  name: string
  /** The number of categories: when some come or go, the choice ends. */
  among: number
}

/** The position of the chosen category; before there was a choice, that of the default. */
export function chosenCategory(strip: readonly ListCategory[], choice?: Choice): number {
  const index = choice
    ? strip.findIndex(({ filterName }) => choice.among === strip.length && choice.name === filterName)
    : strip.findIndex(({ isDefault }) => isDefault)
  return Math.max(0, index)
}

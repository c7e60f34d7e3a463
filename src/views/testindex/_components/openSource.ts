import type { BoardScope } from './boardScope.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { navigatorApp } from '@/store/modules/home/home/navigator.ts'
import { assignEmptyValues } from '@/utils/tools/serverTexts.ts'

interface Source { sourceEntity?: string; sourceEntityName?: string; filter?: string }

const everything = '{"type":"AND","filters":[],"children":[]}'

/** Opens the list of the records that a figure counts, under the figure's name. */
export function openSource(
  { sourceEntity, sourceEntityName, filter }: Source, name: string, scope?: BoardScope, narrower: Partial<FilterGroup> = {},
) {
  if (!sourceEntity || !sourceEntityName) return
  const group = JSON.parse(assignEmptyValues(filter || everything, typeof scope === 'object' ? scope.id : '')) as FilterGroup
  navigatorApp({
    menuName: sourceEntity,
    menuLabel: sourceEntityName,
    category: { filterName: name, filter: { type: 'AND', filters: [], children: [group], ...narrower } },
  })
}

import { sourceNamed } from '../drawnLayout.ts'
import type { DrawnForm } from '../drawnForm.ts'
import type { FilterGroup } from '@/core/condition.ts'
import type { MaterialOf } from '@/material/index.ts'
import type { SortItem, ValueItem } from '@/services/charts.ts'

/** Charts of records that are grouped by a field. */
export type RowsMaterial = MaterialOf<'ConfigChartBar' | 'ConfigChartLine' | 'ConfigChartPie' | 'ConfigChartFunnel'>
export type ChartMaterial = RowsMaterial | MaterialOf<'ConfigChartGauge'>
export type CubeMaterial = ChartMaterial | MaterialOf<'ConfigChartIndicator' | 'ConfigTable'>

type FilterTree = CubeMaterial['datasource']['filtercondition']
type Leaf = FilterTree['filters'][number]

/** Layouts name fields together with their data source, as in "orders.total". */
export const fieldOf = ({ field }: { field: string }) => field.slice(field.indexOf('.') + 1)

interface ListEntry {
  field: string
  accurate: string
  calculate: { aggregate?: string; sorts?: { type: string } }
}

export const valueItem = (entry: ListEntry): ValueItem => ({
  field: fieldOf(entry), sort: entry.calculate.sorts?.type ?? '', format: entry.accurate, aggregate: entry.calculate.aggregate ?? '',
})

export const sortItems = ({ datasource }: CubeMaterial): SortItem[] =>
  datasource.sortcombi.list.map(entry => ({ field: fieldOf(entry), type: entry.type }))

const formulasIn = ({ filters, children }: FilterTree): string[] =>
  [...filters.filter(({ valuetype }) => valuetype === 'formula').map(({ value }) => value.join()), ...children.flatMap(formulasIn)]

/** What was entered in the fields that a chart's filter names: it loads again when one of them changes. */
export const enteredIn = ({ entered, readBy }: DrawnForm, { datasource }: CubeMaterial) =>
  formulasIn(datasource.filtercondition).flatMap(readBy).map(field => entered[field]).join('\n')

export interface CubeQuestion {
  entity: string
  filter: FilterGroup | Record<string, never>
}

/** Which records a chart is about, by what the form holds now; else why nobody can tell. */
export async function cubeOf(form: DrawnForm, material: CubeMaterial): Promise<CubeQuestion | string> {
  const entity = sourceNamed(form.drawn.root, material.datasource.datasource[0])?.entityname
  if (!entity) return '实体模块名不存在'
  try {
    return { entity, filter: await filterOf(form, material.datasource.filtercondition) }
  } catch (error) {
    console.error(error)
    return '筛选条件无法计算'
  }
}

/** A group left empty restricts nothing. */
async function filterOf(form: DrawnForm, tree: FilterTree): Promise<CubeQuestion['filter']> {
  if (!tree.type) return {}
  const children = await Promise.all(tree.children.filter(({ type }) => type).map(child => filterOf(form, child)))
  const filters = await Promise.all(tree.filters.map(async leaf =>
    ({ fieldName: fieldOf({ field: leaf.fieldname }), operator: leaf.operator, value: await valueOf(form, leaf) })))
  return { type: tree.type, filters, children } as FilterGroup
}

async function valueOf(form: DrawnForm, { valuetype, value }: Leaf): Promise<string> {
  const text = value.join()
  if (valuetype !== 'formula') return text
  const [, field] = /^\s*\{\s*([^{}]+?)\s*\}\s*$/.exec(text) ?? []
  return field === undefined ? String(await form.calculate(text) ?? '') : form.entered[field] ?? ''
}

import { type Field, flag, type Held, isRecord, list, part, text, textsAndNumbers } from './fields.ts'

/** The conditions of a data source or a chart, nested to any depth. One without a type restricts nothing. */
export interface FilterTree<Leaf> {
  type: 'AND' | 'OR' | ''
  filters: Leaf[]
  children: FilterTree<Leaf>[]
}

export const isFilterTree = (value: unknown) =>
  isRecord(value) && Object.keys(value).every(key => ['type', 'filters', 'children'].includes(key))

function filterTree<Leaf>(leaf: Field<Leaf>): Field<FilterTree<Leaf>> {
  const tree: Field<FilterTree<Leaf>> = {
    fresh: () => ({ type: '', filters: [], children: [] }),
    read: given => isRecord(given) ? {
      type: given.type === 'AND' || given.type === 'OR' ? given.type : '',
      filters: list(leaf).read(given.filters),
      children: list(tree).read(given.children),
    } : tree.fresh(),
  }
  return tree
}

const sourceFilter = part({
  fieldName: text(),
  filterType: text(),
  operator: text(),
  type: text(),
  value: text(),
  valuetype: text('custom'),
  ondemand: flag(),
})

const cubeFilter = part({
  fieldname: text(),
  fieldtype: text(),
  operator: text(),
  type: text(),
  valuetype: text<'custom' | 'formula'>('custom'),
  value: textsAndNumbers,
})

export type CubeFilter = Held<typeof cubeFilter>

export const sourceFilters = filterTree(sourceFilter)

/** Layouts name the type of the field in either of two ways. */
export const cubeFilters = filterTree<CubeFilter>({
  ...cubeFilter,
  read: given => cubeFilter.read(isRecord(given) ? { ...given, fieldtype: given.filtertype ?? given.fieldtype } : given),
})

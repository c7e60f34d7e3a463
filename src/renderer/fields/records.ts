import type { EntitySource } from '../drawnLayout.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { tell } from '@/core/tell.ts'
import type { FoundRecord, RecordSource } from '@/fields/control.ts'
import { equals } from '@/services/advQuery.ts'
import { req_getDataByMFZn, req_GetQueryRefEntityData } from '@/services/rendererMetadata.ts'
import { req_bizunit_tree, req_privileges_tree } from '@/services/universal/records.ts'
import { pageSize } from '@/utils/pager.ts'
import { type TreeNode, treeOf } from '@/utils/tree.ts'

type Tree = NonNullable<EntitySource['filtercondition']>

/** The conditions of the layout; a group left empty restricts nothing. */
const groupOf = (tree?: Tree): FilterGroup | undefined => tree?.type ? {
  type: tree.type,
  filters: tree.filters.map(({ fieldName, operator, value }) => ({ fieldName, operator, value }) as FilterCondition),
  children: tree.children.flatMap(child => groupOf(child) ?? []),
} : undefined

/** What is added stands beside the whole group: among alternatives, it would let more records in. */
const together = (filters: FilterCondition[], ...groups: (FilterGroup | undefined)[]): FilterGroup =>
  ({ type: 'AND', filters, children: groups.flatMap(group => group ?? []) })

const rowOf = ({ showfield, fieldname }: EntitySource) => {
  const fields = [...new Set([showfield, ...fieldname.split(',')])].filter(Boolean)
  return (row: Record<string, unknown>): FoundRecord =>
    ({ ...Object.fromEntries(fields.map(field => [field, String(row[field] ?? '')])), id: String(row.id) })
}

const named = (source: EntitySource) => async (id: string) => {
  const { entityname, showfield, fieldname, primarykey } = source
  const fields = [...new Set([showfield, ...fieldname.split(',')])].filter(Boolean).join()
  const { success, data, reason } = await req_getDataByMFZn(entityname, fields, { type: 'AND', filters: [equals(primarykey || 'id', id)] })
  return success ? data.data.map(rowOf(source))[0] : reason === 'refused' ? undefined : null
}

/** The records of a data source of the form. */
export const recordsOf = (source: EntitySource): RecordSource => ({
  named: named(source),
  async find({ keyword, page }, narrowed) {
    const { entityname, showfield, fieldname, filtercondition, sortField, ascending } = source
    const fields = [...new Set([showfield, ...fieldname.split(',')])].filter(Boolean).join()
    const { success, data, msg } = await req_GetQueryRefEntityData(
      entityname, fields, keyword, together([], groupOf(filtercondition), narrowed), page, pageSize, sortField, ascending)
    return success ? data.map(rowOf(source)) : tell(msg)
  },
})

/** The same for people, who can also be found by their department or role. */
export const peopleOf = (source: EntitySource): RecordSource => ({
  named: named(source),
  async find({ keyword, page, group }, narrowed) {
    const [field = '', id = ''] = group.split(' ')
    const { entityname, fieldname, filtercondition } = source
    const filter = together(id ? [equals(field, id)] : [], groupOf(filtercondition), narrowed)
    const { success, data, msg } = await req_getDataByMFZn(entityname, fieldname, filter, page, pageSize, keyword, false)
    return success ? data.data.map(rowOf(source)) : tell(msg)
  },
  async groups() {
    const [units, roles] = await Promise.all([req_bizunit_tree(), req_privileges_tree()])
    const unitId = (id?: string) => `businessUnitId ${id ?? ''}`
    const tree = units.success ? treeOf(units.data.map(({ businessUnitId, parentBusinessUnitId, name }) =>
      ({ id: unitId(businessUnitId), name, parent: unitId(parentBusinessUnitId) }))) : []
    const named = roles.success ? roles.data.map(({ roleId, name }): TreeNode => ({ id: `roleId ${roleId}`, name, children: [] })) : []
    return [...tree, ...named]
  },
})

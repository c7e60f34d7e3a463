/*
 * Turns a data source of the form into the lookups of a reference field: one record by its id or
 * name, a page of records, and for people also the groups to narrow them by. Both kinds of source
 * share `named` for exact lookups and `rowOf` for readable rows. A page is drawn once its records
 * and the function that `rowOf` prepares are both there. The ids that `groups` gives out are taken
 * apart again by `find`, so the two must agree on their form.
 */
import { onlyOne } from './onlyOne.ts'
import type { EntitySource } from '../drawnLayout.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { tell } from '@/core/tell.ts'
import type { FoundRecord, RecordSource } from '@/fields/control.ts'
import { fieldType } from '@/fields/fieldType.ts'
import { dataSource } from '@/material/index.ts'
import { equals, notDisabled } from '@/services/advQuery.ts'
import { req_getAllFieldByModule, req_getDataByMFZn, req_GetQueryRefEntityData } from '@/services/rendererMetadata.ts'
import type { FieldInfo } from '@/services/types.ts'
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

/** Adds conditions beside the groups, not into them: in a group of alternatives, they would let more records in. */
const together = (filters: FilterCondition[], ...groups: (FilterGroup | undefined)[]): FilterGroup =>
  ({ type: 'AND', filters, children: groups.flatMap(group => group ?? []) })

/** The first names the record. */
const fieldsOf = ({ showfield, fieldname }: EntitySource) => [...new Set([showfield, ...fieldname.split(',')])].filter(Boolean)

/**
 * Only null, undefined and an empty text get the placeholder; 0 and false are shown as '0' and
 * 'false'.
 */
const textOf = (value: unknown) => String(value ?? '') || '---(未设置内容)'

/** How a row reads. The names and types of its fields are asked for once; without them, its values are shown as they are. */
function rowOf(source: EntitySource) {
  const [name = '', ...others] = fieldsOf(source)
  // Stays undefined after a failed request, so the next page asks again.
  let known: ReadonlyMap<string, FieldInfo> | undefined
  return async () => {
    // A source that shows nothing but the name needs no labels, so nothing is asked for it.
    const { success, data } = known || !others.length ? {} : await req_getAllFieldByModule(source.entityname)
    if (success) known = new Map(data!.map(each => [each.field, each]))
    const lineOf = (field: string, value: unknown) => {
      const { name: label, data_type: type } = known?.get(field) ?? {}
      // A field labelled 'Size' that holds 5 may read 'Size: 5'; without a label, the filter
      // leaves the value alone, with no colon before it.
      return [label, textOf(fieldType(type).read?.(String(value ?? '')) ?? value)].filter(Boolean).join(': ')
    }
    // The name and then the id are written last, so that no labelled line can replace them.
    return (row: Record<string, unknown>): FoundRecord =>
      ({ ...Object.fromEntries(others.map(field => [field, lineOf(field, row[field])])), [name]: textOf(row[name]), id: String(row.id) })
  }
}

const named = (source: EntitySource) => async (text: string): Promise<FoundRecord | undefined | null> => {
  const { entityname, primarykey } = source
  const [name = ''] = fieldsOf(source)
  // The id goes first: a text that is the id of one record is not taken for the name of another.
  for (const field of [primarykey || 'id', name]) {
    const { success, data } = await req_getDataByMFZn(entityname, name, { type: 'AND', filters: [equals(field, text)] })
    // Null says that the request failed; undefined, after both rounds, that no single record fits.
    if (!success) return null
    // Two records of the same name count as none, and the search goes on to the next field.
    const found = onlyOne(data.data)
    if (found) return { id: String(found.id), [name]: textOf(found[name]) }
  }
  return undefined
}

/** The records of a data source of the form. */
export function recordsOf(source: EntitySource): RecordSource {
  const { entityname, filtercondition, sortField, ascending } = source
  // Made once for the source, not in `find`, so that the fields it has learnt are kept from page
  // to page.
  const drawn = rowOf(source)
  return {
    named: named(source),
    async find({ keyword, page }, narrowed) {
      const [{ success, data, msg }, draw] = await Promise.all([req_GetQueryRefEntityData(
        entityname, fieldsOf(source).join(), keyword, together([], groupOf(filtercondition), narrowed), page, pageSize, sortField, ascending), drawn()])
      return success ? data.map(draw) : tell(msg)
    },
  }
}

/** Whom an element for people offers while its designer has not said. */
export const colleagues = dataSource.read({
  entityname: 'User', primarykey: 'userId', showfield: 'userName', filtercondition: { type: 'AND', filters: [notDisabled], children: [] },
}) as EntitySource

/** The same for people, who can also be found by their department or role. */
export function peopleOf(source: EntitySource): RecordSource {
  const drawn = rowOf(source)
  return {
    named: named(source),
    async find({ keyword, page, group }, narrowed) {
      // 'roleId 7' becomes the field roleId and the id 7. With an empty group, or nothing after
      // the space, no condition is added.
      const [field = '', id = ''] = group.split(' ')
      const filter = together(id ? [equals(field, id)] : [], groupOf(source.filtercondition), narrowed)
      const [{ success, data, msg }, draw] = await Promise.all([
        req_getDataByMFZn(source.entityname, fieldsOf(source).join(), filter, page, pageSize, keyword, false), drawn()])
      return success ? data.data.map(draw) : tell(msg)
    },
    async groups() {
      // Each answer is used by itself: if one request fails, the groups of the other are still
      // offered.
      const [units, roles] = await Promise.all([req_bizunit_tree(), req_privileges_tree()])
      // Ids and parents get the same prefix, since a unit is matched to its parent by the whole
      // text.
      const unitId = (id?: string) => `businessUnitId ${id ?? ''}`
      const tree = units.success ? treeOf(units.data.map(({ businessUnitId, parentBusinessUnitId, name }) =>
        ({ id: unitId(businessUnitId), name, parent: unitId(parentBusinessUnitId) }))) : []
      // Roles have no levels and follow the departments; the word before the space is the field
      // that `find` filters by.
      const named = roles.success ? roles.data.map(({ roleId, name }): TreeNode => ({ id: `roleId ${roleId}`, name, children: [] })) : []
      return [...tree, ...named]
    },
  }
}

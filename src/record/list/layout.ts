import { translate } from '@/core/translate.ts'
import type { CardLayoutArea, ColumnRecord } from '@/services/universal/lists.ts'

export type ListMode = 'cards' | 'table'

/** A field as cards and tables show it. */
export interface ListField {
  name: string
  label: string
  type?: string
  /** Shares its line of the card with another. */
  isHalf?: boolean
}

export const businessUnit = 'BusinessUnit'
/** Says "是" for a department that cards leave out. */
export const hiddenUnitField = 'c__shifouyincang'

/** Departments have one table for everybody. */
export const unitColumns: ColumnRecord[] = [
  { fieldLabel: '部门名称', fieldName: 'name' },
  { fieldLabel: '部门保密', fieldName: 'c__bumenbaomi' },
  { fieldLabel: '部门代码', fieldName: 'unitCode' },
  { fieldLabel: '上级部门', fieldName: 'parentBusinessUnitId' },
  { fieldLabel: '部门属性', fieldName: 'c__bumenshuxing' },
  { fieldLabel: '详细描述', fieldName: 'description' },
]

/** A field that shares its layout row takes half the card. */
export const cardFields = (areas: readonly CardLayoutArea[] = []): ListField[] => areas.flatMap(({ rows }) =>
  rows.flatMap(({ cells }) => cells.map(({ name, label, type }) => ({ name, label, type, isHalf: cells.length > 1 }))))

export const tableFields = (columns: readonly ColumnRecord[] = []): ListField[] =>
  columns.map(({ fieldName, fieldLabel }) => ({ name: fieldName, label: fieldLabel }))

/** The names to ask the server for. */
export const askedFields = (entity: string, fields: readonly ListField[]) =>
  [...new Set([...fields.map(({ name }) => name), ...entity === businessUnit ? [hiddenUnitField] : []])].join(',')

const dates = [
  { name: 'modifiedOn', label: translate('universal.LastModifiedTime') },
  { name: 'createdOn', label: translate('universal.creationTime') },
]

/** A list can be sorted by its fields and by the dates of its records, which stand in front. */
export function sortableFields(fields: readonly ListField[], hasDates: boolean): ListField[] {
  const isDate = ({ name }: ListField) => dates.some(date => date.name === name)
  const missing = dates.filter(({ name }) => hasDates && !fields.some(field => field.name === name))
  return [...missing, ...fields.filter(isDate).toReversed(), ...fields.filter(field => !isDate(field))]
}

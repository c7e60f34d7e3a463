/*
 * Brings card and table layouts into one shape, `ListField`, from which follow the names to ask
 * for and the fields to sort by. A layout that is undefined gives no fields.
 */
import { builtIn } from '../entity/builtIn.ts'
import { translate } from '@/core/translate.ts'
import type { CardLayoutArea, ColumnRecord } from '@/services/universal/lists.ts'

export type ListMode = 'cards' | 'table'

export interface ListField {
  name: string
  label: string
  type?: string
  isHalf?: boolean
}

export const cardFields = (areas: readonly CardLayoutArea[] = []): ListField[] => areas.flatMap(({ rows }) =>
  rows.flatMap(({ cells }) => cells.map(({ name, label, type }) => ({ name, label, type, isHalf: cells.length > 1 }))))

export const tableFields = (columns: readonly ColumnRecord[] = []): ListField[] =>
  columns.map(({ fieldName, fieldLabel, type }) => ({ name: fieldName, label: fieldLabel, type }))

/**
 * The set keeps a name from being asked for twice, as when `modifiedOn` is a column and `dated` is
 * set too.
 */
export function askedFields(entity: string, fields: readonly ListField[], dated = false): string {
  const { hiddenField } = builtIn(entity)
  return [...new Set([...fields.map(({ name }) => name), ...hiddenField ? [hiddenField] : [], ...dated ? ['modifiedOn'] : []])].join()
}

/**
 * Their order counts: when both are missing from a list, `modifiedOn` comes first.
 */
const dates = [
  { name: 'modifiedOn', label: translate('universal.LastModifiedTime') },
  { name: 'createdOn', label: translate('universal.creationTime') },
]

/** A list can be sorted by its fields and by the dates of its records, which stand in front. */
export function sortableFields(fields: readonly ListField[], hasDates: boolean): ListField[] {
  const isDate = ({ name }: ListField) => dates.some(date => date.name === name)
  const missing = dates.filter(({ name }) => hasDates && !fields.some(field => field.name === name))
  // Dates that the list has itself are turned round: `createdOn`, `modifiedOn` become
  // `modifiedOn`, `createdOn`. Other fields keep their order.
  return [...missing, ...fields.filter(isDate).toReversed(), ...fields.filter(field => !isDate(field))]
}

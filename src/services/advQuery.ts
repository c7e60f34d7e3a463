import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { post } from '@/core/request/service.ts'
import { named, type Shape } from '@/core/request/shape.ts'

/** A record in the reply of a list query: field names to shown values. */
export interface ListRecord {
  id: string
  [field: string]: string | undefined
}

/** Field names to their options; a list reply carries several of these. */
export type PickListColors = Record<string, { label: string; color?: string }[]>

/** Each entry has one key: `totalCount`, or the label of a sum, which is undefined where there is nothing to add up. */
export type TotalData = Record<string, string | undefined>[]

export interface RecordPage<Row = ListRecord> {
  data: Row[]
  pickList?: PickListColors[]
  /** Each total in a record of its own, one of them `totalCount`. */
  totalData?: TotalData
}

interface RecordQuery {
  entity: string
  fields?: string | string[]
  group?: FilterGroup
  /** Narrows the group. */
  extra?: FilterCondition[]
  /** Narrows a query of users, and no other. */
  userRule?: FilterCondition
  /** Narrows the group, too. */
  only?: FilterGroup
  /** A filter that the server takes as it is, in place of the group. */
  senior?: object
  page?: number | string
  size?: number | string
  keyword?: string
  isDeleted?: 0
  sort?: { field: string; ascending: boolean | string }
  times?: number
}

export const equals = (fieldName: string, value: string): FilterCondition => ({ fieldName, operator: '=', value })

/** Disabled users are never offered. */
export const notDisabled: FilterCondition = { fieldName: 'isDisabled', operator: '<>', value: '1' }

export const recordPage: Shape<RecordPage> = { data: [], pickList: [named([])], totalData: [] }

/** One page of records of any entity, with the texts that users read. */
export const advQuery = (query: RecordQuery, endpoint: 'adv-queryZn' | 'adv-queryGetZn' = 'adv-queryZn') =>
  post<RecordPage>(`/gw/entity/${endpoint}`, ...write(query), recordPage)

/** Field names to stored values: what was asked for, and no more. */
export type StoredRow = Omit<ListRecord, 'id'>

/** The same with stored values, as a plain list. */
export const queryStored = (query: RecordQuery) => post<StoredRow[]>('/gw/entity/adv-query', ...write(query), [])

function write(query: RecordQuery): [body: object, query: object] {
  const { entity, fields, page, size, keyword, isDeleted, sort, times, senior } = query
  return [{ times, ...(senior ?? groupOf(query)) }, {
    page_no: page,
    page_size: size,
    keyword,
    isDeleted,
    sortField: sort?.field,
    ascending: sort?.ascending,
    isParseSeniorFilterJson2Sql: senior ? false : undefined,
    entity,
    fields,
  }]
}

function groupOf({ entity, group, extra = [], userRule, only }: RecordQuery): FilterGroup | undefined {
  const conditions = entity === 'User' && userRule ? [...extra, userRule] : extra
  if (!conditions.length && !only) return group
  const narrowed = narrow({ type: 'AND', filters: [], ...group }, conditions)
  return only ? { ...narrowed, children: [...narrowed.children ?? [], only] } : narrowed
}

/** In a group whose conditions are alternatives, one more condition would let more records in. */
function narrow(group: FilterGroup, conditions: FilterCondition[]): FilterGroup {
  const { type, filters, children = [] } = group
  const hasAlternatives = type === 'OR' && filters.length + children.length > 0
  if (!hasAlternatives) return { ...group, type: 'AND', filters: [...filters, ...conditions] }
  return { ...group, type: 'AND', filters: conditions, children: [{ type, filters, children }] }
}

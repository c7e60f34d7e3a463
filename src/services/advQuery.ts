import type { FilterCondition, FilterGroup, ListRecord, PickListColors, TotalData } from '@/core/records.ts'
import { post } from '@/core/request/service.ts'

/** A filter group as callers write it down: with sub-groups only where there are some. */
export type QueryGroup = Partial<FilterGroup> & Pick<FilterGroup, 'type' | 'filters'>

export interface RecordPage<Row = ListRecord> {
  data: Row[]
  pickList?: PickListColors[]
  /** Each total in a record of its own, one of them `totalCount`. */
  totalData?: TotalData
}

interface RecordQuery {
  entity: string
  fields?: string | string[]
  group?: QueryGroup
  /** Narrows the group. */
  extra?: FilterCondition[]
  /** Narrows a query of users, and no other. */
  userRule?: FilterCondition
  /** A filter that the server takes as it is, in place of the group. */
  senior?: object
  page?: number | string
  size?: number | string
  keyword?: string
  isDeleted?: 0
  sort?: { field: string; ascending: boolean | string }
  times?: number
}

type Endpoint = 'adv-queryZn' | 'adv-query' | 'adv-queryGetZn'

export const equals = (fieldName: string, value: string): FilterCondition => ({ fieldName, operator: '=', value })

/** Disabled users are never offered. */
export const notDisabled: FilterCondition = { fieldName: 'isDisabled', operator: '<>', value: '1' }

/** One page of records of any entity. "adv-queryZn" answers shown texts, "adv-query" stored values. */
export function advQuery<Reply = RecordPage>(query: RecordQuery, endpoint: Endpoint = 'adv-queryZn') {
  const { entity, fields, page, size, keyword, isDeleted, sort, times, senior } = query
  return post<Reply>(`/gw/entity/${endpoint}`, { times, ...(senior ?? groupOf(query)) }, {
    page_no: page,
    page_size: size,
    keyword,
    isDeleted,
    sortField: sort?.field,
    ascending: sort?.ascending,
    isParseSeniorFilterJson2Sql: senior ? false : undefined,
    entity,
    fields,
  })
}

function groupOf({ entity, group, extra = [], userRule }: RecordQuery): QueryGroup | undefined {
  const conditions = entity === 'User' && userRule ? [...extra, userRule] : extra
  return conditions.length ? narrow({ type: 'AND', filters: [], ...group }, conditions) : group
}

/** In a group whose conditions are alternatives, one more condition would let more records in. */
function narrow(group: QueryGroup, conditions: FilterCondition[]): QueryGroup {
  const { type, filters, children = [] } = group
  const hasAlternatives = type === 'OR' && filters.length + children.length > 0
  if (!hasAlternatives) return { ...group, type: 'AND', filters: [...filters, ...conditions] }
  return { ...group, type: 'AND', filters: conditions, children: [{ type, filters, children }] }
}

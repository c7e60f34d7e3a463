/*
 * Looks up records that others refer to, along with some facts about orders and accounts. The two
 * reference lookups take the same positional arguments, which references turns into one query, and
 * differ in whether advQuery or queryStored runs it.
 */
import { advQuery, equals, notDisabled, queryStored } from '../advQuery.ts'
import { type EntityRecordData, recordShape } from '../universal/records.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'

export const rq_huikuanleixing = () => get('/gw/subject/type')

/**
 * With accountId "7" and one condition, the filters are accountId equals "7", then that condition;
 * without an id the conditions stand alone. "as const" keeps the literal types, which would
 * otherwise widen.
 */
const references = (
  entity: string, fields: string, keyword: string, page: number, accountId?: string, conditions: FilterCondition[] = [],
  size = 20,
) => ({
  entity, fields, keyword, page, size, isDeleted: 0 as const,
  group: { type: 'AND' as const, filters: accountId ? [equals('accountId', accountId), ...conditions] : conditions },
})

/** With an account id, only what belongs to that customer. */
export const req_advReferenceList = (...query: Parameters<typeof references>) => advQuery(references(...query))

export const req_QueryReferenceList = (...query: Parameters<typeof references>) =>
  queryStored(references(...query))

/**
 * Asks for page 1 alone, so matches beyond it are not fetched.
 */
export const req_advUniversalRelationsData = (entity: string, fieldName: string, value: string) =>
  advQuery({ entity, page: 1, userRule: notDisabled, group: { type: 'AND', filters: [equals(fieldName, value)] } })

export const rq_query = (entityId: string) =>
  post<EntityRecordData>('/gw/genericEntity/GetEntityDataV2', {}, { entityId, entity: 'SalesOrder' }, recordShape)

export const rq_GetAccountNearbyPrivilege = (ids: string) => get('/gw/account/GetAccountNearbyPrivilege', { ids })

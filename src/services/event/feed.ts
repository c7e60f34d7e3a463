import { approvalFields, expenseFields, followUpFields, followUpFieldsWithProgress, postFields } from './fields.ts'
import { get } from '@/core/request/service.ts'

/** Field names to shown texts; "-value" behind a name gives the stored value, "-label" the label of a choice. */
export type FeedRow = Record<string, string>

interface FeedQuery {
  entityName: string
  fieldNames: string[]
  /** In the condition language; what a user typed goes in by `quoteLiteral`. */
  criteria: string
  firstResult: number
  maxResults: number
  /** Narrows the list to the items of one record. */
  entityId?: string
  times?: number
}

const everything = { firstResult: 0, maxResults: 999 }

const queryFeed = ({ fieldNames, entityId, times, ...query }: FeedQuery) =>
  get<{ data: FeedRow[] }>('/gw/event/GetQueryListView', {
    fieldNames: fieldNames.join('@@@'),
    ...query,
    entityId: entityId || undefined,
    times: times || undefined,
  }, { data: [] })

const fieldsOfEntity: Record<string, string[]> = {
  Fresh: postFields,
  Activity: followUpFieldsWithProgress,
  Approval: approvalFields,
  ExpenseItem: expenseFields,
}

/** `recordId` wins over `entityId`. */
export const comment_GetQueryListView = (
  entityName: string, criteria: string, entityId: string | undefined, firstResult: number, maxResults: number,
  times?: number, recordId?: string,
) =>
  queryFeed({
    entityName, criteria, firstResult, maxResults, times, entityId: recordId || entityId,
    fieldNames: fieldsOfEntity[entityName] ?? [],
  })

export const req_GetQueryListViews = (
  criteria: string, fieldNames: string[], entityId: string | undefined, entityName: string,
) => queryFeed({ entityName, criteria, fieldNames, entityId, ...everything })

export const req_GetQueryListView = (
  entityName: string, criteria: string, entityId: string | undefined, firstResult: number, maxResults: number,
  times?: number,
) => {
  const fieldNames = entityName === 'Fresh' || entityName === 'Activity' ? postFields : followUpFields
  return queryFeed({ entityName, criteria, fieldNames, entityId, firstResult, maxResults, times })
}

export const req_GetQueryListView1 = (
  entityName: string, criteria: string, _unused: unknown, firstResult: number, maxResults: number, entityId?: string,
  times?: number,
) => queryFeed({ entityName, criteria, fieldNames: approvalFields, entityId, firstResult, maxResults, times })

export const req_GetQueryListView2 = (
  entityName: string, criteria: string, entityId: string | undefined, firstResult: number, maxResults: number,
  times?: number,
) => queryFeed({ entityName, criteria, fieldNames: followUpFields, entityId, firstResult, maxResults, times })

export const req_cost_list = (criteria: string) =>
  queryFeed({ entityName: 'ExpenseItem', criteria, fieldNames: expenseFields, ...everything })

/** The records of any entity that meet a condition text; `showFields` are joined by ",". */
export const public_GetQueryListView = (
  showFields: string, entityName: string, criteria: string, firstResult: number, maxResults: number,
) => queryFeed({ entityName, criteria, fieldNames: showFields.split(','), firstResult, maxResults })

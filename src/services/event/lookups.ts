/*
 * Fetches the choices that belong to feed items: their kinds, progress steps, quick words, tags
 * and the records they can relate to. The plain lookups are single GET requests that differ in
 * path, arguments and expected shape. req_advReferenceList works differently: it sorts the
 * caller's conditions into a nested group and leaves the request to advQuery.
 */
import { advQuery, notDisabled } from '../advQuery.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { get } from '@/core/request/service.ts'
import { needed } from '@/core/request/shape.ts'

export { downloadUrl as getDownloadUrl } from '../universal/records.ts'

/** A kind of item; `menuURL` is its type code. */
export interface FeedMenu {
  menuLabel: string
  menuName: string
  menuURL: string
  shareType?: string
}

export const req_GetEventNavMenu = () => get<FeedMenu[]>('/gw/fresh/GetFreshTypeMenus', {}, [])

export const req_GetEventNavMenus = () => get<FeedMenu[]>('/gw/event/GetEventNavMenu', {}, [])

export const req_GetEventNavMenu_Approval = () => get<FeedMenu[]>('/gw/approval/GetApprovalTypeMenus', {}, [])

export const req_GetSearchFieldsInMobile = (entity: string) => get('/gw/entity/GetSearchFieldsInMobile', { entity })

/**
 * The trackProgressList of req_relateEntityTrackProgress spells these names without the
 * underscore, so code that shows both lists has to map one to the other.
 */
export interface ProgressStep {
  _label: string
  _value: string
}

/** Whether a follow-up has to name its progress, and the steps to choose from. */
export const req_GetEventScheduleAndIsMust = () =>
  get<{ listEntries: ProgressStep[]; must: boolean }>('/gw/event/GetEventScheduleAndIsMust', {}, { listEntries: [], must: false })

export const req_GetQuickword = (entityName: string) =>
  get<{ quickWordId: string; content: string }[]>('/gw/event/GetQuickword', { entityName }, [])

export const req_GetEventTagList = (entityName: string) =>
  get<{ tagName: string }[]>('/gw/event/GetEventTagList', { entityName }, [])

export interface RelatedKind {
  id: string
  entity: string
  entityLabel: string
  /** The name of its id field. */
  entityId: string
  searchFields: string
  showFields: string
}

/**
 * The default steps in for undefined alone; an empty name is sent as it is.
 */
export const req_getRelateRecordList = (entityName = 'Activity') =>
  get<RelatedKind[]>('/gw/event/getRelateRecordList', { entityName }, [])

export const req_GetRelateRecordInfo = (relateId: string) =>
  get<{ entity: string; entityId: string; entityLabel: string }>('/gw/event/GetRelateRecordInfo', { relateId }, needed())

export const req_GetRelateRecordContentById = ({ relateId, entity }: { relateId: string; entity: string }) =>
  get<{ relateRecordContent: string; accountId: string; accountName: string }>(
    '/gw/event/GetRelateRecordContentById', { relateId, entity }, needed())

export const req_relateEntityTrackProgress = (id: string) =>
  get<{ trackProgressList: { label: string; value: string }[]; must: boolean }>(
    '/gw/event/getRelateEntityTrackProgress', { id }, { trackProgressList: [], must: false })

/**
 * Answers a list with must on its entries, whereas req_relateEntityTrackProgress answers one
 * object with a single must.
 */
export const getRelateSettingByEntityName = (entityName: string) =>
  get<{ relateEntityTrackProgressConfig: string; must: boolean }[]>('/gw/message/getRelateSettingByEntityName', { entityName }, [{ must: false }])

/** The records of a picker. Searches ("cl") are alternatives: one field that contains the text is enough. */
export const req_advReferenceList = (
  entity: string, fields: string, page: number, conditions: FilterCondition[] = [],
) => {
  // Given a condition on the owner and two searches for "ab", on name and phone, the group comes
  // to: owner matches AND (name contains "ab" OR phone contains "ab").
  const searches = conditions.filter(({ operator }) => operator === 'cl')
  const filters = conditions.filter(({ operator }) => operator !== 'cl')
  // Without searches children stays empty, so no OR group lacking filters is sent.
  const children = searches.length ? [{ type: 'OR' as const, filters: searches, children: [] }] : []
  // notDisabled goes beside the group, not into it, so it applies whatever conditions the caller
  // passes.
  return advQuery({ entity, fields, page, group: { type: 'AND', filters, children }, userRule: notDisabled })
}

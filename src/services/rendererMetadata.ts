/*
 * Gathers what a form renderer needs from the server: fields and options, categories, record
 * queries, layouts, field rights and saving. Part of it is passed on from other modules under the
 * names used here. Two of the queries build on `advQuery`, the third has an address of its own.
 * Nothing is kept between calls.
 */
import { advQuery, equals } from './advQuery.ts'
import { req_SubmitAudit as submitAudit } from './universal/approval.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { named, needed, type Shape } from '@/core/request/shape.ts'

export {
  req_metadtaField as req_getAllFieldByModule, rq_multilist as req_getMultiList, rq_picklist as req_getSelectList,
} from './metadata.ts'
export { req_ShowAudit as getEntityAuthList } from './universal/approval.ts'
export { entitySetting as getEntityAuth } from './universal/entities.ts'
export { req_add as addEntityData, req_addWithDetail as addWithDetail } from './universal/records.ts'

// Categories

export interface SubjectNode {
  subjectId: string
  subjectName: string
  label: string
  children: SubjectNode[]
}

/**
 * The getter puts off reading `subjectNode` until `children` is asked for; a plain property would
 * read the constant before it is initialised and throw. It also lets one shape describe a tree of
 * any depth.
 */
const subjectNode: Shape<SubjectNode> = { get children(): Shape<SubjectNode[]> { return [subjectNode] } }

export const req_getSubjectDataAll = (typeName: string, parentId = '') =>
  get<SubjectNode[]>('/gw/subject/getSubjectData', { typeName, parentId, returnAllData: true }, [subjectNode])

// Queries

/** Of users, only the enabled ones, unless `onlyEnabled` is false. */
export const req_getDataByMFZn = (
  entity: string, fields: string, group?: FilterGroup, page: number | string = 1, size: number | string = 20, keyword = '',
  onlyEnabled = true,
) =>
  advQuery({
    entity, fields, group, page, size, keyword, userRule: onlyEnabled ? equals('isDisabled', '0') : undefined,
  })

/**
 * Passes no `userRule`, just as `req_getDataByMFZn` does when `onlyEnabled` is false, and names
 * another query to `advQuery`.
 */
export const req_getQueryGetZn = (
  entity: string, fields: string, group?: FilterGroup, page: number | string = 1, size: number | string = 20, keyword = '',
) => advQuery({ entity, fields, group, page, size, keyword }, 'adv-queryGetZn')

/**
 * The group travels apart from the other values, as the second argument of `post`. It has to be
 * given even when it is undefined, because it stands before the optional ones. A page holds 50
 * records by default, not 20 as above.
 */
export const req_GetQueryRefEntityData = (
  entity: string, fields: string, fieldValue: string, group: FilterGroup | undefined, page_no: number | string = 1,
  page_size: number | string = 50, sortField?: string, ascending?: boolean | string,
) =>
  post<Record<string, string>[]>('/gw/entity/GetQueryRefEntityData', group, {
    entity, fields, fieldValue, page_no, page_size, sortField, ascending,
  }, [])

// Layouts, templates and the remembered list of layouts

/** `content` is JSON text; its `datajson` is the designer layout. */
export const GetEntityLayoutById = (layoutId: string) =>
  get<{ content: string }>('/gw/entity/GetEntityLayoutById', { layoutId }, needed())

/**
 * The shared forms ask the same address with the default version 1.0.0 and a declared shape; here
 * the version is 0.0.1 and the reply has no declared type.
 */
export const GetEntityLayout = (entity: string, type: string | number, version = '0.0.1') =>
  get('/gw/entity/GetEntityLayout', { entity, type, version })

export const GetEntityLayoutList = (entity = '', layoutType: string | number = 1, version = '0.0.1') =>
  get('/gw/entity/GetEntityLayoutList', { entity, layoutType, version })

export const GetTemplateById = (templat_no: string) =>
  get('/gw/cft/template/GetTemplateById', { templat_no, type: 1, type_code: '' })

export interface RememberedLayout {
  layoutId: string
  layoutName: string
  layoutIcon: string
  /** 1 shown, 0 hidden. */
  state?: 0 | 1
}

/**
 * The layouts sit under `layoutContext` here but under `rememberContext` in the user's own choice,
 * so one reply cannot stand in for the other.
 */
export const getRememberlayout = () =>
  get<{ layoutContext: RememberedLayout[] }[]>('/gw/rememberlayout/GetRememberlayout', {}, [{ layoutContext: [{ state: 1 }] }])

export const getUserRememberlayout = () =>
  post<{ rememberContext: RememberedLayout[] }[]>('/gw/userrememberlayout/getUserRememberlayout', {}, {}, [{ rememberContext: [{ state: 1 }] }])

/**
 * Takes a single object with `rememberContext`, whereas `getUserRememberlayout` answers a list of
 * such objects.
 */
export const saveUserRememberlayout = (choice: { rememberContext: RememberedLayout[] }) =>
  post('/gw/userrememberlayout/saveUserRememberlayout', choice)

// Rights, settings and approval

export type FieldPrivileges = Record<string, { readable: boolean; createable: boolean; writable: boolean }>

/**
 * The reply is keyed by field name, so `named` describes one entry for whatever keys occur.
 */
export const getFieldPrivilegeInfo = (entity: string) =>
  get<FieldPrivileges>('/gw/entity/getFieldPrivilegeInfo', { entity }, needed(named({ readable: true, createable: true, writable: true })))

export const req_getUserAndBusinessUnit = () => get('/gw/user/getUserAndBusinessUnit')

/**
 * Turns two positional arguments into the one object that the approval service takes; that import
 * is renamed because this export bears the same name.
 */
export const req_SubmitAudit = (entityId: string, flowId: string) => submitAudit({ entityId, flowId })

// Filled forms

export const req_getEntityAndDetailData = (
  entity: string, recordId: string, entityFields: string, detailFields: string,
) => post('/gw/entity/getEntityAndDetailData', { entity, recordId, entityFields, detailFields })

import { advQuery, equals } from './advQuery.ts'
import type { FieldInfo, FieldValues, Picklist, RecordWithDetail, SavedRecord } from './types.ts'
import type { EntitySetting } from './universal/entities.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'

// Fields, choices and categories

export const req_getAllFieldByModule = (entity: string) => get<FieldInfo[]>('/gw/metadata/field', { entity })

export const req_getSelectList = (entity: string, fields: string) =>
  get<Picklist[]>('/gw/metadata/picklist', { entity, fields })

export const req_getMultiList = (entity: string, fields: string) =>
  get<Picklist[]>('/gw/metadata/multi', { entity, fields })

export interface SubjectNode {
  subjectId: string
  subjectName: string
  label: string
  children: SubjectNode[]
}

export const req_getSubjectDataAll = (typeName: string, parentId = '') =>
  get<SubjectNode[]>('/gw/subject/getSubjectData', { typeName, parentId, returnAllData: true })

// Queries

/** Of users, only the enabled ones, unless `onlyEnabled` is false. */
export const req_getDataByMFZn = (
  entity: string, fields: string, group?: FilterGroup, page: number | string = 1, size: number | string = 20, keyword = '',
  onlyEnabled = true,
) =>
  advQuery({
    entity, fields, group, page, size, keyword, userRule: onlyEnabled ? equals('isDisabled', '0') : undefined,
  })

export const req_getQueryGetZn = (
  entity: string, fields: string, group?: FilterGroup, page: number | string = 1, size: number | string = 20, keyword = '',
) => advQuery({ entity, fields, group, page, size, keyword }, 'adv-queryGetZn')

export const req_GetQueryRefEntityData = (
  entity: string, fields: string, fieldValue: string, group: FilterGroup | undefined, page_no: number | string = 1,
  page_size: number | string = 50, sortField?: string, ascending?: boolean | string,
) =>
  post<Record<string, string>[]>('/gw/entity/GetQueryRefEntityData', group, {
    entity, fields, fieldValue, page_no, page_size, sortField, ascending,
  })

// Layouts, templates and the remembered list of layouts

/** `content` is JSON text; its `datajson` is the designer layout. */
export const GetEntityLayoutById = (layoutId: string) =>
  get<{ content: string }>('/gw/entity/GetEntityLayoutById', { layoutId })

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

export const getRememberlayout = () =>
  get<{ layoutContext: RememberedLayout[] }[]>('/gw/rememberlayout/GetRememberlayout')

export const getUserRememberlayout = () =>
  post<{ rememberContext: RememberedLayout[] }[]>('/gw/userrememberlayout/getUserRememberlayout')

export const saveUserRememberlayout = (choice: { rememberContext: RememberedLayout[] }) =>
  post('/gw/userrememberlayout/saveUserRememberlayout', choice)

// Rights, settings and approval

export const getEntityAuth = (entity: string) => get<EntitySetting>('/gw/entity/entitySetting', { entity })

export const getEntityAuthList = (entityId: string) =>
  get<{ flowId: string; flowName: string }[]>('/gw/auditFlow/GetAudits', { entityId })

export type FieldPrivileges = Record<string, { readable: boolean; createable: boolean; writable: boolean }>

export const getFieldPrivilegeInfo = (entity: string) =>
  get<FieldPrivileges>('/gw/entity/getFieldPrivilegeInfo', { entity })

export const req_getUserAndBusinessUnit = () => get('/gw/user/getUserAndBusinessUnit')

export const req_SubmitAudit = (entityId: string, flowId: string) =>
  post('/gw/auditFlow/auditFlowSubmit', { entityId, flowId })

// Filled forms

export const addEntityData = (entity: string, record: FieldValues) =>
  post<SavedRecord>('/gw/customentity/add', record, { entity })

export const addWithDetail = (entityName: string, document: RecordWithDetail) =>
  post<SavedRecord>('/gw/entity/addWithDetail', document, { entityName })

export const req_getEntityAndDetailData = (
  entity: string, recordId: string, entityFields: string, detailFields: string,
) => post('/gw/entity/getEntityAndDetailData', { entity, recordId, entityFields, detailFields })

import { advQuery } from './advQuery.ts'
import type { FieldValues, RecordWithDetail } from './types.ts'
import { req_add, req_universalEntityUpdate, req_updateWithDetail as updateWithDetail } from './universal/records.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { storage } from '@/core/storage.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Who reads in the messenger. */
    wxUserInfo: { nickName: string }
    openId: string
  }
}

export { GetEntityLayout as req_GetEntityLayout } from './rendererMetadata.ts'
export {
  req_genericEntityGetEntityData as req_GetEntityData, req_privileges_tree as req_privilegesTree,
} from './universal/records.ts'

// Shares and their logs

/** The share's token and link parameters, with the organisation's server address as `serviceUrl`. */
export type ShareToken = Record<string, string> & { serviceUrl: string }

export const req_GetShareToken = (
  entityId: string, entityName: string, validityTime: string, shareId: string, formType: string, operationtype: string,
  outerformId: string,
) =>
  get<ShareToken>('/gw/share/GetShareToken', {
    entityId, entityName, validityTime, shareId, formType, operationtype, outerformId,
  })

/** `isrevoke`: the share was withdrawn. */
export const req_checkExistConfig = (shareId: string) =>
  get<{ outerformId: string; validityTime: number; isrevoke: boolean }>('/gw/share/GetShareLogByShareId', { shareId })

export const req_toRevoke = (shareId: string) => get('/gw/share/GetShareLogRevoke', { shareId })

export const req_revokeToken = () => get('/gw/share/ShareDeleteToken')

export interface ShareLayout {
  id: string
  name: string
  title: string
  formtype: string
  operationtype: string
  layouttype: string
  sharePictureUrl: string
}

/** Several form types are joined by ",". */
export const req_getFormConfig = (entityName: string, formType: string) =>
  get<{ data: ShareLayout[] }>('/gw/share/GetShareSstting', { entityName, formType })

/** Fails when the organisation has no token for outside forms. */
export const req_getFormToken = () => get<{ token: string; oid: string }>('/gw/sysSetting/GetFormToken')

export interface SharedEntity {
  entityName: string
  entityId: string
  entityLabel: string
  detailEntityName: string
  detailEntityLabel: string
  nameField: string
}

export const req_GetShareEntityByToken = () => get<SharedEntity>('/gw/share/GetShareEntityByToken')

export const req_ShareReadingLogAdd = () =>
  post('/gw/share/ShareReadingLogAdd', {}, { wxName: storage.get('wxUserInfo')?.nickName })

export const req_GetShareLogAll = (page: number) => get('/gw/share/GetShareLogAll', { page })

export const req_GetShareReadingLog = (page: number, logId: string) =>
  get('/gw/share/GetShareReadingLog', { page, logId })

/** Who filled a shared form in, and the records that came of it. */
export const req_getOperateLog = () =>
  get<{ openId: string; shareformlogId: string; entityId: string; entityName: string }[]>(
    '/gw/share/GetShareFormLogByOpenId')

// Layouts, data and saving of shared forms

/** The conditions of `screen` take the place of those in `filter`. */
export const req_advList = ({ filter, screen = [], fields, keyword = '', page_no, entity }: {
  filter: FilterGroup
  screen?: FilterCondition[]
  fields: string
  keyword?: string
  page_no: number
  entity: string
}) => advQuery({ entity, fields, keyword, page: page_no, isDeleted: 0, group: { ...filter, filters: screen } })

export const req_SubmitAdd = ({ data, entity }: { data: FieldValues; entity: string }) => req_add(entity, data)

export const req_SubmitUpdate = ({ data, entity, record_id }: { data: FieldValues; entity: string; record_id: string }) =>
  req_universalEntityUpdate(entity, record_id, data)

export const req_updateWithDetail = (document: RecordWithDetail, entityName: string, record_id: string) =>
  updateWithDetail(entityName, record_id, document)

export const req_getTemplateList = (type: string | number, type_code: string) =>
  get('/gw/cft/template/GetTemplateList', { type, type_code })

// Payment, the messenger's identity, short links

export const req_SubmitPay = ({ moneyTotal, body }: { moneyTotal: number | string; body: string }) =>
  post('/gw/wxPay/unifiedOrder', { moneyTotal, body, openId: storage.get('openId') })

export const req_getOpenId = (code: string) => get<{ openid: string; session_key: string }>('/gw/wx/GetOpenId', { code })

export const req_getPhoneNum = ({ encryptedData, iv }: { encryptedData: string; iv: string }) =>
  post('/gw/wx/getUserPhone', { encryptedData, iv, sessionKey: storage.get('sessionKey') })

/** `termOfValidity` is a text such as "1-year". */
export const req_shorturl = (longUrl: string, termOfValidity: string) =>
  post<string>('/gw/baidu/shorturl', { longUrl, termOfValidity })

export const req_findShortUrl = (dwzUrl: string) => get<string>('/gw/baidu/findShortUrl', { dwzUrl })

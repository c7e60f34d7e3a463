import { advQuery, equals } from './advQuery.ts'
import type { FieldValues, RecordWithDetail, SavedRecord } from './types.ts'
import { type EntityRecordData, recordShape } from './universal/records.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { needed, optional, type Shape } from '@/core/request/shape.ts'
import { storage } from '@/core/storage.ts'
import type { PaymentOrder } from '@/platform/index.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Who reads in the messenger. */
    wxUserInfo: { nickName: string }
    openId: string
  }
}

export { req_privileges_tree as req_privilegesTree } from './universal/records.ts'

// Shares and their logs

/** Parameters of the shared form's address; the organisation's server address is its `serviceUrl`. */
export type ShareToken = Record<string, string> & { serviceUrl: string }

export const req_GetShareToken = (
  entityId: string, entityName: string, validityTime: string, shareId: string, formType: string, operationtype: string,
  outerformId: string,
) =>
  get<ShareToken>('/gw/share/GetShareToken', {
    entityId, entityName, validityTime, shareId, formType, operationtype, outerformId,
  }, needed())

/** `isrevoke`: the share was withdrawn. */
export const req_checkExistConfig = (shareId: string) =>
  get<{ outerformId: string; validityTime: number; isrevoke: boolean }>('/gw/share/GetShareLogByShareId', { shareId }, needed({ validityTime: 0, isrevoke: false }))

export const req_toRevoke = (shareId: string) => get('/gw/share/GetShareLogRevoke', { shareId })

export const req_revokeToken = () => get('/gw/share/ShareDeleteToken')

/** What a shared form is for: a new record, its correction, to be read, to be paid, or a list of records. */
export type FormType = 'add' | 'edit' | 'share' | 'pay' | 'list'

export interface ShareLayout {
  id: string
  name: string
  /** Of the card. */
  title: string
  formtype: FormType
  operationtype: string
  layouttype: string
  sharePictureUrl: string
}

/** Several form types are joined by ",". */
export const req_getFormConfig = (entityName: string, formType: string) =>
  get<{ data: ShareLayout[] }>('/gw/share/GetShareSstting', { entityName, formType }, { data: [] })

/** Fails when the organisation has no token for outside forms. */
export const req_getFormToken = () => get<{ token: string; oid: string }>('/gw/sysSetting/GetFormToken', {}, needed())

export interface SharedEntity {
  entityName: string
  entityId: string
  entityLabel: string
  detailEntityName: string
  detailEntityLabel: string
  nameField: string
}

export const req_GetShareEntityByToken = () => get<SharedEntity>('/gw/share/GetShareEntityByToken', {}, needed())

/** `appId` names the folder of the organisation's pictures. */
export const req_GetSystemInfo = () => post<{ appId: string }>('/gw/system/GetSystemInfo', {}, {}, needed())

/** A link names form and record; the token of a card does that by itself. */
export const req_ShareReadingLogAdd = (shared: { formId?: string; entityId?: string } = {}) =>
  post('/gw/share/ShareReadingLogAdd', {}, { wxName: storage.get('wxUserInfo')?.nickName, ...shared })

/** A form that somebody shared, whether or not people outside may still open it. */
export interface ShareLog {
  shareId: string
  formName: string
  formtype: FormType
  entityName: string
  /** Empty where people are asked for new records. */
  entityId: string
  /** What was shared, in words. */
  title: string
  createdOn: string
  /** Milliseconds. */
  validityTime: number
  isrevoke: boolean
  readCount: number
}

export const req_GetShareLogAll = (page: number) => get<ShareLog[]>('/gw/share/GetShareLogAll', { page }, [{ createdOn: '', validityTime: 0, isrevoke: false, readCount: 0 }])

export const req_GetShareReadingLog = (page: number, logId: string) =>
  get<{ wxName: string; readTime: string }[]>('/gw/share/GetShareReadingLog', { page, logId }, [])

/** Who filled a shared form in, and the records that came of it. */
export interface Submission {
  openId: string
  shareformlogId: string
  entityId: string
  entityName: string
}

export const req_getOperateLog = (share: { openId: string; formId?: string; entityId?: string }) =>
  get<Submission[]>('/gw/share/GetShareFormLogByOpenId', share, [])

// Layouts, data and saving of shared forms

/** What kind of form it is, and of which entity. */
export const findOuterForm = (formId: string) => advQuery({
  entity: 'OuterForm', fields: 'entityName,formtype,layouttype,operationtype', page: 1,
  group: { type: 'AND', filters: [equals('outerformId', formId)] },
})

/** An element of a shared form, as the form designer saves it. */
export interface ShareFormItem {
  __config__: {
    /** "list" holds a row of a list or a detail line, "limit_button" is a button in such a row. */
    tagIcon?: string
    componentType: string
    /** The child of the type "drag" holds the components of a container. */
    children?: { type: string; component?: ShareFormItem[] }[]
    /** Of a row's 24 parts. */
    span?: number
    label?: string
    showLabel?: boolean
    label_style?: Record<string, string | number>
    exhibition?: 'system' | 'hide' | 'show'
    required?: boolean
    /** Patterns stand between slashes. */
    regList?: { pattern: string; message: string }[]
    sign_id: string
    button_config?: { nameField: string; column_id: string }
    button_type?: 'pay'
    /** The records that a reference offers, and the columns of that offer. */
    entity?: string
    column?: { field: string }[]
  }
  __vModel__?: string
  /** In a list row: the listed field, up to the first "-". */
  __list_vModel__?: string
  __field__?: string
  __fieldLabel__?: string
  __setValue__?: string
  /** What the pay button changes once the money is there. */
  __updateModel__?: string
  __updateValue__?: string
  entityName?: string
  isCreatedable?: boolean | null
  isReadable?: boolean | null
  isWritable?: boolean | null
  /** Nobody changes it any more. */
  openTime?: string
  disabled?: boolean
  /** Scripts show and hide an element by these. */
  see?: boolean
  show?: boolean
  hide?: boolean
  placeholder?: string
  style?: Record<string, string | number>
  fit?: string
  /** How wide the form was when its designer placed a picture. */
  clientWidth?: number
  cascadeQuery?: string
  /** A date's precision. */
  format?: string
  /** What an upload takes, as a file field of a web page says it. */
  accept?: string
  onChange?: string
  onInput?: string
  onRemove?: string
  onUpload?: string
}

export interface ShareFormLayout {
  /** The field of detail records that holds the id of theirs. */
  modult_id?: string
  /** What the records are called. */
  entityName?: string
  hasDetail?: string
  formConf?: { form_style?: Record<string, string | number>; pageMode?: string }
  fields?: ShareFormItem[]
  pageScript?: string
}

const formItem: Shape<ShareFormItem> = {
  __config__: {
    children: optional([{ get component() { return optional<ShareFormItem[]>([formItem]) } }]),
    span: optional(0),
    showLabel: optional(false),
    label_style: optional({}),
    required: false,
    regList: optional([]),
    button_config: optional({}),
    column: optional([]),
  },
  isCreatedable: optional(false),
  isReadable: optional(false),
  isWritable: optional(false),
  disabled: optional(false),
  see: optional(false),
  show: optional(false),
  hide: optional(false),
  style: optional({}),
  clientWidth: optional(0),
}

export const req_GetEntityLayout = (entity: string, type: string, version = '1.0.0') =>
  get<ShareFormLayout>('/gw/entity/GetEntityLayout', { entity, type, version }, needed({ formConf: optional({ form_style: optional({}) }), fields: optional([formItem]) }))

/** The conditions of `screen` take the place of those in `filter`. */
export const req_advList = ({ filter, screen = [], fields, keyword = '', page_no, size, entity }: {
  filter: FilterGroup
  screen?: FilterCondition[]
  fields: string
  keyword?: string
  page_no: number
  size?: number
  entity: string
}) => advQuery({ entity, fields, keyword, page: page_no, size, isDeleted: 0, group: { ...filter, filters: screen } })

/** Who acts, where nobody is signed in. */
interface Author { openId?: string }

export const req_GetEntityData = (entity: string, entityId: string, author: Author = {}) =>
  get<EntityRecordData>('/gw/genericEntity/GetEntityDataV2', { entity, entityId, ...author }, recordShape)

export const req_SubmitAdd = ({ data, entity, ...author }: { data: FieldValues; entity: string } & Author) =>
  post<SavedRecord>('/gw/customentity/add', data, { entity, ...author }, { record_id: '' })

export const req_SubmitUpdate = ({ data, entity, record_id, ...author }: { data: FieldValues; entity: string; record_id: string } & Author) =>
  post<SavedRecord>('/gw/customentity/update', data, { entity, record_id, ...author }, { record_id: '' })

export const req_addWithDetail = (document: RecordWithDetail, entityName: string, author: Author = {}) =>
  post<SavedRecord>('/gw/entity/addWithDetail', document, { entityName, ...author }, { record_id: '' })

export const req_updateWithDetail = (document: RecordWithDetail, entityName: string, record_id: string, author: Author = {}) =>
  post<SavedRecord>('/gw/entity/updateWithDetail', document, { entityName, record_id, ...author }, { record_id: '' })

export const req_getTemplateList = (type: string | number, type_code: string) =>
  get('/gw/cft/template/GetTemplateList', { type, type_code })

// Payment, the messenger's identity, short links

export const req_SubmitPay = ({ moneyTotal, body }: { moneyTotal: number | string; body: string }) =>
  post<PaymentOrder>('/gw/wxPay/unifiedOrder', { moneyTotal, body, openId: storage.get('openId') }, {}, needed())

export const req_getOpenId = (code: string) => get<{ openid: string; session_key: string }>('/gw/wx/GetOpenId', { code }, needed())

export const req_getPhoneNum = ({ encryptedData, iv }: { encryptedData: string; iv: string }) =>
  post('/gw/wx/getUserPhone', { encryptedData, iv, sessionKey: storage.get('sessionKey') })

/** `termOfValidity` is a text such as "1-year". */
export const req_shorturl = (longUrl: string, termOfValidity: string) =>
  post<string>('/gw/baidu/shorturl', { longUrl, termOfValidity }, {}, '')

export const req_findShortUrl = (dwzUrl: string) => get<string>('/gw/baidu/findShortUrl', { dwzUrl }, '')

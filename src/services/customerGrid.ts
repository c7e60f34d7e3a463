import { advQuery, equals, notDisabled } from './advQuery.ts'
import type { ColumnRecord, ListCategory } from './universal/lists.ts'
import type { EntityRecordData } from './universal/records.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'

// Lists of customers and contacts

export const req_apiGridGridfilter = () => get<ListCategory[]>('/gw/apiGrid/gridfilter', { entity: 'Account' })

export const req_apiGridGridSearch = () => get('/gw/apiGrid/gridSearch', { entity: 'Account' })

export const req_advCustomerList = (
  group: FilterGroup, extra: FilterCondition[], fields: string, keyword: string, page: number,
) => advQuery({ entity: 'Account', fields, group, extra, keyword, page, isDeleted: 0 })

export const req_advCustomerContact = (filters: FilterCondition[], fields: string, page: number) =>
  advQuery({ entity: 'Contact', fields, group: { type: 'AND', filters }, page, isDeleted: 0 })

export const req_advReferenceList = (
  entity: string, fields: string, filters: FilterCondition[], keyword: string, page: number,
) => advQuery({ entity, fields, group: { type: 'AND', filters }, userRule: notDisabled, keyword, page, isDeleted: 0 })

export const req_advRelationsData = (
  entity: string, fields: string, value: string, keyword: string, page: number, fieldName: string,
) => req_advReferenceList(entity, fields, [equals(fieldName, value)], keyword, page)

export const req_advUserList = (fields: string, page_no: number) =>
  get('/gw/user/list', { fields, page_no, page_size: 200 })

export const req_apiGridColumnFields = (entity: string) =>
  get<ColumnRecord[]>('/gw/apiGrid/gridColumnFields', { entity })

export const req_apiGridColumnLayout = (entity: string) => get('/gw/apiGrid/gridColumnLayout', { entity })

// Customer records

export const req_getAccountMessage = (accountID: string) => get('/gw/account/GetAccountData', { accountID })

export const req_getAccountListFields = () => get('/gw/layout/mobileLayout', { entity: 'Account' })

export const req_gennericEntityGetEntityData = (entity: string, entityId: string) =>
  get<EntityRecordData>('/gw/genericEntity/GetEntityDataV2', { entity, entityId })

export const req_accountAdd = (customer: object) => post('/gw/account/add', customer)

export const req_accountUpdate = (account_id: string, customer: object) =>
  post('/gw/account/update', customer, { account_id })

// Customer pools and the business registry

export const req_GetPool = () => get<{ id: string; name: string }[]>('/gw/accountPool/getAllPool')

/** Moves a customer into another pool; answers a text to show. */
export const req_retweet = (highSea: string, accountID: string) =>
  get<string>('/gw/accountPool/retweet', { highSea, accountID })

/** Succeeds only where the organisation may look companies up. */
export const req_GetEnableBusinessInfo = () => get('/gw/business/GetEnableBusinessInfo')

export const req_QueryBusinessInfoList = (accountName: string) =>
  get<({ id: string } & Record<string, string>)[]>('/gw/business/QueryBusinessInfoList', { accountName })

/** Both members are JSON texts: `layout` a list of name, label and value, `mappings` one of key and value. */
export const req_GetBusinessInfo = (id: string) =>
  get<{ layout: string; mappings: string }>('/gw/business/GetBusinessInfo', { id })

// Call centre

export const req_OutCall = (call: { callee: string; accountId: string }) => post('/gw/callCenter/call/send', call)

export const req_GetCallRecord = (callRecordId: string) =>
  get('/gw/callCenter/call/getCallRecord', { callRecordId })

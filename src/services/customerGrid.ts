import { advQuery, equals, notDisabled } from './advQuery.ts'
import { req_apiGridGridfilter as categoriesOf, req_universalGridSearch } from './universal/lists.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { needed } from '@/core/request/shape.ts'

export {
  req_apiUniversalGridColumnFields as req_apiGridColumnFields, req_apiUniversalGridColumnLayout as req_apiGridColumnLayout,
} from './universal/lists.ts'
export { req_genericEntityGetEntityData as req_gennericEntityGetEntityData } from './universal/records.ts'

// Lists of customers and contacts

export const req_apiGridGridfilter = () => categoriesOf('Account')

export const req_apiGridGridSearch = () => req_universalGridSearch('Account')

export const req_advCustomerList = (
  group: FilterGroup, extra: FilterCondition[], fields: string, keyword: string, page: number,
) => advQuery({ entity: 'Account', fields, group, extra, keyword, page, isDeleted: 0 })

/** All that are in no pool and whose address, in the field of that name, lies in a city. */
export const req_customersIn = (city: string, addressField: string) => advQuery({
  entity: 'Account',
  fields: `accountName,${addressField}`,
  extra: [{ fieldName: addressField, operator: 'cl', value: city }, equals('owningHighSea', '$NULL$')],
  page: 1,
  size: 1000,
  isDeleted: 0,
})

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

// Customer records

export const req_getAccountMessage = (accountID: string) =>
  get<{ accountMessage: unknown }>('/gw/account/GetAccountData', { accountID }, needed())

export const req_getAccountListFields = () => get('/gw/layout/mobileLayout', { entity: 'Account' })

export const req_accountAdd = (customer: object) => post('/gw/account/add', customer)

export const req_accountUpdate = (account_id: string, customer: object) =>
  post('/gw/account/update', customer, { account_id })

// Customer pools and the business registry

export const req_GetPool = () => get<{ id: string; name: string }[]>('/gw/accountPool/getAllPool', {}, [])

/** Moves a customer into another pool; answers a text to show. */
export const req_retweet = (highSea: string, accountID: string) =>
  get<string>('/gw/accountPool/retweet', { highSea, accountID }, '')

/** Succeeds only where the organisation may look companies up. */
export const req_GetEnableBusinessInfo = () => get('/gw/business/GetEnableBusinessInfo')

export const req_QueryBusinessInfoList = (accountName: string) =>
  get<({ id: string } & Record<string, string>)[]>('/gw/business/QueryBusinessInfoList', { accountName }, [])

/** Both members are JSON texts: `layout` a list of name, label and value, `mappings` one of key and value. */
export const req_GetBusinessInfo = (id: string) =>
  get<{ layout: string; mappings: string }>('/gw/business/GetBusinessInfo', { id }, needed())

// Call centre

export const req_OutCall = (call: { callee: string; accountId: string }) => post('/gw/callCenter/call/send', call)

export const req_GetCallRecord = (callRecordId: string) =>
  get('/gw/callCenter/call/getCallRecord', { callRecordId })

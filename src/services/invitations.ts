/*
 * Reads an invitation, for a signed-in colleague through advQuery or for a guest through
 * gwRequest. Guest calls bring their own credentials argument and put the formToken in the query.
 * To reach the inviting colleague, a caller first reads owningUser with getOwnerAsGuest, then
 * hands that id to getPhoneAsGuest.
 */
import { advQuery, equals, type ListRecord, type RecordPage, recordPage } from './advQuery.ts'
import { company } from '@/core/company.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { gwRequest } from '@/core/request/gwRequest.ts'
import { needed, type ShapeOf } from '@/core/request/shape.ts'

const entity = 'e__yyjl'
/**
 * Signed-in and guest readings share this list, so a field added here is requested for guests too.
 */
const fields = 'c__nicanjiahuiyi,c__huiyikaishishijian,c__huiyijieshushijian,c__huodongyaoyuedizhi,c__kehutouxiang,'
  + 'c__lianxiren,c__lianxishouji,c__leixing,c__guanliankehu,c__fenpeixiaozu,owningUser'
const withId = (id: string) => equals('c__yyjlId', id)

export const getInvitation = (id: string) =>
  advQuery({ entity, fields, page: 1, group: { type: 'AND', filters: [withId(id)] } })

// Guests have no account. The token in their link opens their invitation, and the phone number of the colleague who invites them.

const askAsGuest = <T>(path: string, query: object, body: object, ...[shape]: ShapeOf<T>) => gwRequest<T>(path, {
  method: 'POST', durl: { ...query }, data: { ...body }, shape, credentials: { address: company.request_url, token: '', owner: '' },
})

/**
 * Wraps the one condition in an AND group. Endpoint and shape have to fit together: the callers of
 * "adv-queryZn" expect a RecordPage, the caller of "adv-query" a bare list.
 */
const queryAsGuest = <T>(
  endpoint: 'adv-queryZn' | 'adv-query', formToken: string, of: string, wanted: string, condition: FilterCondition, ...shape: ShapeOf<T>
) => askAsGuest<T>(`/gw/entity/${endpoint}`, { page_no: 1, fields: wanted, formToken, entity: of }, {
  type: 'AND', filters: [condition], children: [],
}, ...shape)

export const getSystemAsGuest = (formToken: string) =>
  askAsGuest<{ appId: string; conferenceCenterVersion?: string }>('/gw/system/GetSystemInfo', { formToken }, {}, needed())

export const getInvitationAsGuest = (formToken: string, id: string) =>
  queryAsGuest<RecordPage>('adv-queryZn', formToken, entity, fields, withId(id), recordPage)

export const getOwnerAsGuest = (formToken: string, id: string) =>
  queryAsGuest<ListRecord[]>('adv-query', formToken, entity, 'owningUser', withId(id), [])

export const getPhoneAsGuest = (formToken: string, userId: string) =>
  queryAsGuest<RecordPage>('adv-queryZn', formToken, 'User', 'mobilePhone', equals('userId', userId), recordPage)

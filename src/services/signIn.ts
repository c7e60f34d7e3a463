import { gwRequest } from '@/core/request/gwRequest.ts'
import { get, post } from '@/core/request/service.ts'
import { optional } from '@/core/request/shape.ts'
import type { Credentials } from '@/core/request/types.ts'
import type { UserInfo } from '@/core/userinfo.ts'
import { appVersion, phoneSystem } from '@/utils/tools/client.ts'

/** One organisation that an account belongs to. */
export interface OrganizationEntry {
  organization_id: string
  organization_name: string
  /** The organisation's server address; ends with "/". */
  domain_list: string
  loadbalancer_cookie?: string
}

/** The signed-in user as the server writes the record. */
export type SignInReply = Omit<UserInfo, 'isOpenConferenceCenter'> & { isOpenConferenceCenter?: string }

/** Some arguments travel only when there is something to say. */
export const given = (values: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined && value !== ''))

const client = () => ({ device: phoneSystem(), appvver: appVersion() })

// Sign-in. A renewal sends `no_secret`, and the last token as its proof in place of a password.

export const req_mobileAppLogin = (mobilePhone: string, password: string, organizationId = '', no_secret = '', loginToken = '') =>
  get<SignInReply | undefined>('/appLogin/login', { mobilePhone, password, ...client(), ...given({ no_secret, organizationId, loginToken }) }, optional())

export const req_mailBoxLogin = (emailAddress: string, password: string, organizationId = '', no_secret = '', loginToken = '') =>
  get<SignInReply | undefined>('/appLogin/login', { emailAddress, password, ...client(), ...given({ no_secret, organizationId, loginToken }) }, optional())

export const req_sendSecurityCode = (mobilePhone: string) =>
  get('/appLogin/sendSecurityCode', { mobilePhone })

export const req_noPasswordlogin = (mobilePhone: string, securityCode: string, organizationId: string) =>
  get<SignInReply | undefined>('/appLogin/noPasswordlogin', { mobilePhone, securityCode, organizationId, appvver: appVersion() }, optional())

export const getAllUserByLonin = ({ emailMobilePhone }: { emailMobilePhone: string }) =>
  get<OrganizationEntry[]>('/appLogin/getAllUserByLonin', { emailMobilePhone }, [])

// Sign-in through the enterprise messenger.

/** Who somebody is in the messenger; a refused sign-in sends it along for the binding that follows. */
export interface MessengerIdentity {
  CorpId?: string
  UserId?: string
}

export const h5_getLoginInfo = (auth_code: string) =>
  get<SignInReply & MessengerIdentity | undefined>('/worklogin/h5_getLoginInfo', { auth_code }, optional())

export const h5_bindAndLogin_mmdl = (
  emailMobilePhone: string, password: string, organizationId: string, auth_corpid: string, loginName: string,
) => get<SignInReply | undefined>('/worklogin/h5_bind', { emailMobilePhone, password, auth_corpid, loginName, ...given({ organizationId }) }, optional())

export const h5_bindAndLogin_yzmdl = (
  mobilePhone: string, securityCode: string, organizationId: string, auth_corpid: string, loginName: string,
) => get<SignInReply | undefined>('/worklogin/h5_bindBySMS', { mobilePhone, securityCode, organizationId, auth_corpid, loginName }, optional())

export const anewGetUserinfo = (loginName: string, oid: string) =>
  get<SignInReply | undefined>('/worklogin/h5LoginByLoginName', { loginName, oid }, optional())

export const getWXSkipUrl = (type: string) =>
  get('/worklogin/h5LoginByLoginName', { type })

export const getJsapiTickete = (auth_corpid: string, type: string) =>
  get('/worklogin/get_jsapi_ticket', { auth_corpid, type })

// Arriving and leaving. Leaving names its session: by the time it is sent, somebody else may have signed in.

export const req_UserExit = (credentials?: Credentials) =>
  gwRequest('/gw/user/UserExit', { credentials })

export const UniPushUnbindUserId = (credentials?: Credentials) =>
  gwRequest('/gw/unipush/UniPushUnbindUserId', { method: 'POST', credentials })

export const UniPushbindUserId = (uniPushUserId: string) =>
  post('/gw/unipush/UniPushbindUserId', { uniPushUserId })

import type { AnalysisReply } from './home/workbench.ts'
import { gwRequest } from '@/core/request/gwRequest.ts'
import { get, post, postForm } from '@/core/request/service.ts'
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
const given = (values: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined && value !== ''))

const client = () => ({ device: phoneSystem(), appvver: appVersion() })

// Sign-in. A renewal sends `no_secret`, and the last token as its proof in place of a password.

export const req_mobileAppLogin = (mobilePhone: string, password: string, organizationId = '', no_secret = '', loginToken = '') =>
  get<SignInReply | null>('/appLogin/login', { mobilePhone, password, ...client(), ...given({ no_secret, organizationId, loginToken }) })

export const req_mailBoxLogin = (emailAddress: string, password: string, organizationId = '', no_secret = '', loginToken = '') =>
  get<SignInReply | null>('/appLogin/login', { emailAddress, password, ...client(), ...given({ no_secret, organizationId, loginToken }) })

export const req_sendSecurityCode = (mobilePhone: string) =>
  get('/appLogin/sendSecurityCode', { mobilePhone })

export const req_noPasswordlogin = (mobilePhone: string, securityCode: string, organizationId: string) =>
  get<SignInReply | null>('/appLogin/noPasswordlogin', { mobilePhone, securityCode, organizationId, appvver: appVersion() })

export const getAllUserByLonin = ({ emailMobilePhone }: { emailMobilePhone: string }) =>
  get<OrganizationEntry[] | null>('/appLogin/getAllUserByLonin', { emailMobilePhone })

// Password retrieval.

export const req_findPasswordSecurityCode = (mobilePhone: string, emailAddress: string, organizationId: string) =>
  get('/appLogin/findPasswordSecurityCode', { organizationId, ...given({ mobilePhone, emailAddress }) })

export const req_findPasswordVerifySecurityCode = (mobilePhone: string, emailAddress: string, securityCode: string) =>
  get('/appLogin/findPasswordVerifySecurityCode', { securityCode, ...given({ mobilePhone, emailAddress }) })

export const req_updateUserPassword = (
  mobilePhone: string, emailAddress: string, loginPassword: string, securityCode: string, organizationId: string,
) => get('/appLogin/updateUserPassword', {
  loginPassword, securityCode, organizationId, ...given({ mobilePhone, emailAddress }),
})

// Sign-in through the enterprise messenger.

/** Who somebody is in the messenger; a refused sign-in sends it along for the binding that follows. */
export interface MessengerIdentity {
  CorpId?: string
  UserId?: string
}

export const h5_getLoginInfo = (auth_code: string) =>
  get<SignInReply & MessengerIdentity | null>('/worklogin/h5_getLoginInfo', { auth_code })

export const h5_bindAndLogin_mmdl = (
  emailMobilePhone: string, password: string, organizationId: string, auth_corpid: string, loginName: string,
) => get<SignInReply | null>('/worklogin/h5_bind', { emailMobilePhone, password, auth_corpid, loginName, ...given({ organizationId }) })

export const h5_bindAndLogin_yzmdl = (
  mobilePhone: string, securityCode: string, organizationId: string, auth_corpid: string, loginName: string,
) => get<SignInReply | null>('/worklogin/h5_bindBySMS', { mobilePhone, securityCode, organizationId, auth_corpid, loginName })

export const anewGetUserinfo = (loginName: string, oid: string) =>
  get<SignInReply | null>('/worklogin/h5LoginByLoginName', { loginName, oid })

export const getWXSkipUrl = (type: string) =>
  get('/worklogin/h5LoginByLoginName', { type })

export const getJsapiTickete = (auth_corpid: string, type: string) =>
  get('/worklogin/get_jsapi_ticket', { auth_corpid, type })

// Registration.

export interface Registration {
  organizationName: string
  userName: string
  LoginPassword: string
  version: string
  pollCode: string
  mobilePhone: string
  securityCode: string
}

export const register = (registration: Registration) =>
  postForm('/login/updateNewUserProfileInMobilePhone', registration)

export const getSecurityCode = (emailMobilePhone: string) =>
  postForm('/login/registerInMobilePhone', { emailMobilePhone })

// The signed-in user. Leaving names its session: by the time it is sent, somebody else may have signed in.

export const req_UserExit = (credentials?: Credentials) =>
  gwRequest('/gw/user/UserExit', { credentials })

export const UniPushUnbindUserId = (credentials?: Credentials) =>
  gwRequest('/gw/unipush/UniPushUnbindUserId', { method: 'POST', credentials })

export const UniPushbindUserId = (uniPushUserId: string) =>
  post('/gw/unipush/UniPushbindUserId', { uniPushUserId })

export const req_ResetPassWord = (oldPassword: string, newPassword: string) =>
  post<string | null>('/gw/user/ResetPassWord', { oldPassword, newPassword })

export const GetUserGoldValue = () =>
  get<{ goldValue: number } | null>('/gw/user/GetUserGoldValue')

export const findLastLoginType = () =>
  get<{ loginType: number } | null>('/gw/loginOn/LoginedOnLog/findLastLoginType')

export const getBelongOrganization = () =>
  get<{ oid: string; name: string }[]>('/gw/user/userBelongOrganization', {}, [])

/** Which of the user's arrangements is meant. */
export interface ConfigurationKey {
  confType: string
  confEntity: string
}

/** `configurationJson` is the text of the user's apps and dashboard. */
export interface UserConfiguration {
  userConfigurationInfo?: { configurationJson?: string }
}

export const saveUserConfiguration = (configuration: ConfigurationKey & { confJson: string }) =>
  post('/gw/userConfiguration/userConfigurationSave', configuration)

export const getConfigurationInfo = (key: ConfigurationKey) =>
  get<UserConfiguration | null>('/gw/userConfiguration/getUserConfigurationInfo', key)

export const getHomeDataBoard = () =>
  get<UserConfiguration | null>('/gw/panel/homedataboard')

export const getPcConfigurationInfo = () =>
  get<{ commonFunctions?: CommonFunction[] } | null>('/gw/user/getUserCommonFunction')

/** A menu entry that the user's role uses most. */
export interface CommonFunction {
  menuName: string
  menuLabel: string
  menuUrl: string
  menuIcon: string
}

// Reports.

export interface Analysis {
  id: string
  name: string
}

export const GetAnalysisCatalog = () =>
  get<Analysis[] | null>('/gw/analysis/GetAnalysisCatalog')

export const GetAnalysisByCatalogId = (id: string) =>
  get<Analysis[] | null>('/gw/analysis/GetAnalysisByCatalogId', { id })

export const GetAnalysisExecute = (analysisId: string) =>
  get<AnalysisReply | null>('/gw/analysis/GetAnalysisExecute', { analysisId })

// Second passwords protect single record kinds.

export const get_EnableSecondaryPassword = ({ entityName }: { entityName: string }) =>
  get('/gw/secondarypassword/isEnableSecondaryPassword', { entityName })

export const get_iverificationSecondPwd = ({ inputPwd }: { inputPwd: string }) =>
  post('/gw/secondarypassword/verificationSecondPwd', { inputPwd })

export const get_SysiverificationSecondPwd = ({ entity, inputPwd }: { entity: string; inputPwd: string }) =>
  post('/gw/sysSecondPwd/checkSysSecondPwd', { entity, sysSecondPwd: inputPwd })

export const save_SecondaryPassword = ({ oldPassword, newPassword }: { oldPassword: string; newPassword: string }) =>
  post('/gw/secondarypassword/saveSecondaryPassword', { oldPassword, newPassword })

export const has_BeenSetSecondaryPwd = () =>
  get('/gw/secondarypassword/hasBeenSetSecondaryPwd')

// Administration of user accounts.

export interface AccountReset {
  userId: string
  password: string
  type: 'mobile' | 'email' | 'both'
  phone?: string
  email?: string
}

export const UserReset = (reset: AccountReset) =>
  post('/gw/userReset/reset', reset)

export const UserDisabled = (userId: string) =>
  post('/gw/userDisable/disable', { userId })

export const UserUnbound = (account: { type: AccountReset['type']; userId: string }) =>
  post('/gw/userUnlink/unlink', account)

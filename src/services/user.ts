/*
 * Wraps the server's account endpoints as thin functions: registration, the signed-in user's
 * settings, reports, second passwords and account administration. Nothing is kept here; arguments
 * go straight to the request layer, whose promise the caller gets back. Where a reply's data
 * matters, the call also passes an example value or an `optional` marker that describes its shape.
 * Registration goes out through `postForm`, everything else through `get` or `post`.
 */
import { type AnalysisReply, analysisReply } from './home/workbench.ts'
import { get, post, postForm } from '@/core/request/service.ts'
import { optional } from '@/core/request/shape.ts'

// Registration.

export interface Registration {
  /**
   * These names go to the server as they stand, so the capital in `LoginPassword` has to stay.
   */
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

/**
 * The number travels as `emailMobilePhone` here but as `mobilePhone` in `register`, so the two
 * bodies cannot share a type.
 */
export const getSecurityCode = (emailMobilePhone: string) =>
  postForm('/login/registerInMobilePhone', { emailMobilePhone })

// The signed-in user.

export const req_ResetPassWord = (oldPassword: string, newPassword: string) =>
  post<string>('/gw/user/ResetPassWord', { oldPassword, newPassword }, {}, '')

export const GetUserGoldValue = () =>
  get<{ goldValue: number }>('/gw/user/GetUserGoldValue', {}, { goldValue: 0 })

export const findLastLoginType = () =>
  get<{ loginType: number }>('/gw/loginOn/LoginedOnLog/findLastLoginType', {}, { loginType: 10 })

export const getBelongOrganization = () =>
  get<{ oid: string; name: string }[]>('/gw/user/userBelongOrganization', {}, [])

/** Which of the user's arrangements is meant. */
export interface ConfigurationKey {
  confType: string
  confEntity: string
}

/** `configurationJson` is the text of the user's apps and dashboard. */
export interface UserConfiguration {
  /**
   * Both levels may be absent, so readers need `?.` twice before they parse the text.
   */
  userConfigurationInfo?: { configurationJson?: string }
}

/**
 * `confJson` has to be text already, as nothing here serialises it. Reading gives it back under
 * another name, `userConfigurationInfo.configurationJson`.
 */
export const saveUserConfiguration = (configuration: ConfigurationKey & { confJson: string }) =>
  post('/gw/userConfiguration/userConfigurationSave', configuration)

export const getConfigurationInfo = (key: ConfigurationKey) =>
  get<UserConfiguration>('/gw/userConfiguration/getUserConfigurationInfo', key, { userConfigurationInfo: optional() })

export const getHomeDataBoard = () =>
  get<UserConfiguration>('/gw/panel/homedataboard', {}, { userConfigurationInfo: optional() })

export const getPcConfigurationInfo = () =>
  get<{ commonFunctions: CommonFunction[] }>('/gw/user/getUserCommonFunction', {}, { commonFunctions: [] })

/** A menu entry that the user's role uses most. */
export interface CommonFunction {
  menuName: string
  menuLabel: string
  menuUrl: string
  menuIcon: string
}

// Reports.

export interface Analysis {
  /**
   * The same pair describes a catalog and a report within one, so the compiler won't notice when
   * the id of one is passed for the other.
   */
  id: string
  name: string
}

export const GetAnalysisCatalog = () =>
  get<Analysis[]>('/gw/analysis/GetAnalysisCatalog', {}, [])

export const GetAnalysisByCatalogId = (id: string) =>
  get<Analysis[]>('/gw/analysis/GetAnalysisByCatalogId', { id }, [])

/**
 * Unlike the two lists above, which describe their data as arrays, this one may resolve with
 * undefined data, and callers have to check for it.
 */
export const GetAnalysisExecute = (analysisId: string) =>
  get<AnalysisReply | undefined>('/gw/analysis/GetAnalysisExecute', { analysisId }, optional(analysisReply))

// Second passwords protect single record kinds.

export const get_EnableSecondaryPassword = ({ entityName }: { entityName: string }) =>
  get('/gw/secondarypassword/isEnableSecondaryPassword', { entityName })

/**
 * Despite its prefix this posts, which keeps the password in the body and out of the query.
 */
export const get_iverificationSecondPwd = ({ inputPwd }: { inputPwd: string }) =>
  post('/gw/secondarypassword/verificationSecondPwd', { inputPwd })

/**
 * Differs from the check above in that it names the entity and sends the password as
 * `sysSecondPwd`.
 */
export const get_SysiverificationSecondPwd = ({ entity, inputPwd }: { entity: string; inputPwd: string }) =>
  post('/gw/sysSecondPwd/checkSysSecondPwd', { entity, sysSecondPwd: inputPwd })

export const save_SecondaryPassword = ({ oldPassword, newPassword }: { oldPassword: string; newPassword: string }) =>
  post('/gw/secondarypassword/saveSecondaryPassword', { oldPassword, newPassword })

export const has_BeenSetSecondaryPwd = () =>
  get<boolean>('/gw/secondarypassword/hasBeenSetSecondaryPwd', {}, false)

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

/**
 * Borrows the three values of `AccountReset`, so a kind added there is accepted here too.
 */
export const UserUnbound = (account: { type: AccountReset['type']; userId: string }) =>
  post('/gw/userUnlink/unlink', account)

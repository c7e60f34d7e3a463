/*
 * Finds people by phone number or e-mail address, signs them in and lets them replace a forgotten
 * password. A password, an earlier token or a sent code leads to signedIn, which opens the session
 * and answers with the client's record. The calls with codes share one map: a sending must come
 * first, since checkCode measures the age of the last one, and a changed password removes it.
 */
import { type Call, demand, type Endpoints, Refusal } from '../call.ts'
import { editionOf, isAdministrator, organisationOf, type User, users, usersNamed } from '../organisation/people.ts'
import { closeSessionsOf, openSession, provesIdentity, userOf } from '../sessions.ts'
import { avatarPath } from '../engine/objectStore.ts'
import { nameOf } from '../engine/records.ts'
import { entityNamed } from '../entities/index.ts'
import { state } from '../state.ts'
import { storedFile } from './files.ts'

/** Every code that the sample organisation "sends". */
const sentCode = '123456'
/**
 * 600,000 milliseconds, the unit that Date.now() counts in.
 */
const codeLifetime = 10 * 60_000

/** When a code was sent last, by phone number or e-mail address. */
const codes = state(() => new Map<string, number>())

export const signIn: Endpoints<Call> = {
  'GET /appLogin/getAllUserByLonin': ({ query, origin }) =>
    usersNamed(demand(query, 'emailMobilePhone')).map(organisationOf).map(({ oid, name }) => ({
      organization_id: oid,
      organization_name: name,
      domain_list: `${origin}/`,
      loadbalancer_cookie: '',
    })),

  'GET /appLogin/login': ({ query, origin }) => {
    // A phone number wins over an e-mail address, which is demanded only when the number is
    // missing or empty.
    const user = userNamed(query.mobilePhone || demand(query, 'emailAddress'), query.organizationId)
    if (query.no_secret) {
      if (!provesIdentity(query.loginToken, user)) throw new Refusal('登录已失效，请重新登录')
    } else if (demand(query, 'password') !== user.password) {
      throw new Refusal('账号或密码错误')
    }
    // The type is 2 without a password and 10 with one; the user keeps it for later questions
    // about the last sign-in.
    return signedIn(user, origin, query.no_secret ? 2 : 10)
  },

  'GET /appLogin/sendSecurityCode': ({ query }) => sendCode(demand(query, 'mobilePhone')),

  'GET /appLogin/noPasswordlogin': ({ query, origin }) => {
    const phone = demand(query, 'mobilePhone')
    checkCode(phone, demand(query, 'securityCode'))
    return signedIn(userNamed(phone, demand(query, 'organizationId')), origin, 2)
  },

  'GET /appLogin/findPasswordSecurityCode': ({ query }) => {
    const account = query.mobilePhone || demand(query, 'emailAddress')
    // The found user is dropped: the call is here to refuse an account outside this organisation,
    // while sendCode accepts one known to any.
    userNamed(account, demand(query, 'organizationId'))
    return sendCode(account)
  },

  'GET /appLogin/findPasswordVerifySecurityCode': ({ query }) =>
    checkCode(query.mobilePhone || demand(query, 'emailAddress'), demand(query, 'securityCode')),

  'GET /appLogin/updateUserPassword': ({ query }) => {
    const account = query.mobilePhone || demand(query, 'emailAddress')
    const user = userNamed(account, demand(query, 'organizationId'))
    checkCode(account, demand(query, 'securityCode'))
    // newPassword throws before anything is assigned, so a password that is too short leaves the
    // old one, the sessions and the code as they were.
    user.password = newPassword(demand(query, 'loginPassword'))
    closeSessionsOf(user)
    codes().delete(account)
  },

  'GET /appLogin/getUserPhoto': ({ query }) => {
    const { oid } = userOf(query.loginToken)
    const user = users().find(each => each.userId === query.userId && each.oid === oid)
    if (!user) throw new Refusal('用户不存在')
    return storedFile('img', avatarPath(user.profile))
  },
}

export function newPassword(password: string): string {
  if (password.length < 6) throw new Refusal('密码至少6位字符')
  return password
}

function sendCode(account: string) {
  if (!usersNamed(account).length) throw new Refusal('该账号尚未注册')
  rememberCode(account)
}

export const rememberCode = (account: string) => void codes().set(account, Date.now())

export function checkCode(account: string, code: string) {
  // Without a sending the sum is NaN, and every comparison with NaN is false, so the negated test
  // refuses; turned round to <= it would let such an account through. A code sent at 0 ms passes
  // at 599,999 and fails at 600,000.
  if (code !== sentCode || !(codes().get(account)! + codeLifetime > Date.now())) throw new Refusal('验证码错误或已过期')
}

/**
 * Without an organisation the first account found is taken.
 */
export function userNamed(account: string, oid: string | undefined): User {
  const user = usersNamed(account).find(each => !oid || each.oid === oid)
  if (!user) throw new Refusal('账号或密码错误')
  return user
}

/** The record of a signed-in user, which the client keeps. */
export function signedIn(user: User, origin: string, loginType: User['loginType'] = 10) {
  // This comes before the login type is set and a session is opened, so a refused user is left
  // unchanged.
  if (user.profile.isDisabled !== '0') throw new Refusal('账号未激活或已停用，请联系管理员')
  user.loginType = loginType
  const { oid, name } = organisationOf(user)
  const superior = isAdministrator(user.userId, oid) ? undefined : users().find(each => isAdministrator(each.userId, oid))
  // For organisation 1002, padding to twelve places makes the appid end in 000000001002.
  return {
    loginToken: openSession(user),
    userId: user.userId,
    userName: user.profile.userName,
    loginName: user.profile.loginName,
    mobilePhone: user.profile.mobilePhone,
    oid,
    oName: name,
    businessUnitName: nameOf(oid, entityNamed('BusinessUnit'), user.profile.businessUnitId!),
    roleId: `023-${user.role}`,
    // The first company plays the maker of the client itself.
    appid: `100-00000000-0000-4000-8000-${oid.padStart(12, '0')}`,
    serviceurl: `${origin}/`,
    imgBucketDomain: `${origin}/bucket/img/`,
    fileBucketDomain: `${origin}/bucket/file/`,
    versionSystem: editionOf(oid),
    systemVersion: 'TIV_OAK',
    isOpenConferenceCenter: 'true',
    isPropagandaFormSet: 'false',
    enableCallCenter: oid === '1002',
    parentUserID: superior?.userId ?? '',
    parentUserName: superior?.profile.userName ?? '',
    auth_corpId: '',
  }
}

/*
 * Signs users in by a messenger identity instead of a password. A first sign-in looks the identity
 * up in the bindings and is refused if it is unknown; one of the two binding calls, by password or
 * by text message code, then stores it, and later sign-ins succeed. Renewal goes another way: it
 * needs a login token and doesn't look at the bindings.
 */
import { type Call, demand, type Endpoints, Refusal } from '../call.ts'
import { type User, users } from '../organisation/people.ts'
import { provesIdentity } from '../sessions.ts'
import { state } from '../state.ts'
import { checkCode, signedIn, userNamed } from './signIn.ts'

/** Users by the messenger identity that they bound. In the sample, an authorisation code is such an identity. */
const bindings = state(() => new Map<string, User>())

export const messenger: Endpoints<Call> = {
  'GET /worklogin/h5_getLoginInfo': ({ query, origin }) => {
    const identity = demand(query, 'auth_code')
    const user = bindings().get(identity)
    // The refusal hands the identity back, since a binding is found again only if it is stored
    // under this same text.
    if (!user) throw new Refusal('该企业微信账号尚未绑定', 1, { CorpId: 'sample', UserId: identity })
    return signedIn(user, origin)
  },

  'GET /worklogin/h5_bind': ({ query, origin }) => {
    const user = userNamed(demand(query, 'emailMobilePhone'), query.organizationId)
    if (demand(query, 'password') !== user.password) throw new Refusal('账号或密码错误')
    // The map keeps one user per loginName, so binding it again replaces the earlier user.
    bindings().set(demand(query, 'loginName'), user)
    return signedIn(user, origin)
  },

  'GET /worklogin/h5_bindBySMS': ({ query, origin }) => {
    const phone = demand(query, 'mobilePhone')
    // The result of checkCode is not used, so it can stop the binding only by throwing, and it has
    // to run before the binding is stored.
    checkCode(phone, demand(query, 'securityCode'))
    const user = userNamed(phone, demand(query, 'organizationId'))
    bindings().set(demand(query, 'loginName'), user)
    return signedIn(user, origin)
  },

  /** Renews the session of a user who came this way. */
  'GET /worklogin/h5LoginByLoginName': ({ query, origin }) => {
    const loginName = demand(query, 'loginName')
    const oid = demand(query, 'oid')
    // Here loginName is compared with the user's profile, not with the keys of the bindings, and
    // has to match within the given oid.
    const user = users().find(each => each.profile.loginName === loginName && each.oid === oid)
    if (!user || !provesIdentity(query.loginToken, user)) throw new Refusal('登录已失效，请重新登录')
    return signedIn(user, origin)
  },
}

/*
 * Answers what users ask about their own account and client: passwords, push clients, saved
 * arrangements, organisations and whether the app is out of date. Passwords are changed on the
 * user object itself, while push clients and arrangements lie in maps keyed by user id, so saving
 * again replaces what was there.
 */
import { demand, type Endpoints, Refusal } from '../call.ts'
import { firstConfiguration } from '../organisation/boards.ts'
import { organisationOf, usersNamed } from '../organisation/people.ts'
import { closeSession, closeSessionsOf } from '../sessions.ts'
import { state } from '../state.ts'

/** Arrangements that users saved, by user and kind. */
const configurations = state(() => new Map<string, string>())
/**
 * One client per user: binding another replaces the first.
 */
const pushClients = state(() => new Map<string, string>())

const newestVersion = '6.2.9'

export const user: Endpoints = {
  'GET /gw/user/UserExit': ({ token }) => closeSession(token),

  'POST /gw/user/ResetPassWord': ({ body, user }) => {
    if (body.oldPassword !== user.password) throw new Refusal('原始密码不正确')
    // mixed throws before the assignment, so a refused password changes nothing and closes no
    // session.
    user.password = mixed(demand(body, 'newPassword'))
    closeSessionsOf(user)
    return '密码修改成功，请重新登录'
  },

  'GET /gw/secondarypassword/hasBeenSetSecondaryPwd': ({ user }) => Boolean(user.secondPassword),
  'POST /gw/secondarypassword/saveSecondaryPassword': ({ body, user }) => {
    // The old one is asked for only once a second password exists; the first can be set without
    // it.
    if (user.secondPassword && body.oldPassword !== user.secondPassword) throw new Refusal('原始密码不正确')
    user.secondPassword = mixed(demand(body, 'newPassword'))
  },

  'POST /gw/unipush/UniPushbindUserId': ({ body, user }) =>
    void pushClients().set(user.userId, demand(body, 'uniPushUserId')),
  'POST /gw/unipush/UniPushUnbindUserId': ({ user }) => void pushClients().delete(user.userId),

  'GET /gw/loginOn/LoginedOnLog/findLastLoginType': ({ user }) => ({ loginType: user.loginType }),
  'GET /gw/user/userBelongOrganization': ({ user }) => usersNamed(user.profile.mobilePhone!).map(organisationOf),

  'GET /gw/userConfiguration/getUserConfigurationInfo': ({ query, user }) => ({
    userConfigurationInfo: {
      configurationJson: configurations().get(`${user.userId} ${demand(query, 'confType')}`) ?? firstConfiguration(user),
    },
  }),
  'POST /gw/userConfiguration/userConfigurationSave': ({ body, user }) =>
    void configurations().set(`${user.userId} ${demand(body, 'confType')}`, String(body.confJson ?? '')),

  'GET /gw/update/appupdate': ({ query }) => {
    const installed = demand(query, 'version')
    // Parts of a version compare as numbers: 6.2.10 ranks above 6.2.9 and needs no update, whereas
    // plain text order would put it below.
    return {
      update: installed.localeCompare(newestVersion, 'en', { numeric: true }) < 0,
      state: 1,
      newVersion: newestVersion,
      updateContent: '优化列表加载速度，修复已知问题',
      apkUrl: 'https://www.example.com/',
    }
  },
}

function mixed(password: string): string {
  const isMixed = [/[a-z]/, /[A-Z]/, /\d/].every(kind => kind.test(password))
  if (!isMixed || password.length < 6) throw new Refusal('密码必须包含大小写字符及数字，且不少于6位')
  return password
}

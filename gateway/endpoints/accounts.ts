/*
 * Lets those who may update users reset, disable and unlink accounts, and sends and checks the
 * codes that prove a phone or address. The account calls find the holder through accountOf, which
 * checks rights first, and end in change, which writes the record and then closes the holder's
 * sessions. Touching an administrator's account needs a code validated beforehand; the proof is
 * kept in proven by the caller's id.
 */
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { demandRight } from '../engine/rights.ts'
import { updateRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import { isAdministrator, isTaken, signInNames, type User, users } from '../organisation/people.ts'
import { closeSessionsOf } from '../sessions.ts'
import { state } from '../state.ts'
import { checkCode, newPassword, rememberCode } from './signIn.ts'

/** The phone number or address that a user last proved to reach, by user. */
const proven = state(() => new Map<string, string>())

const accountFields = { mobile: ['mobilePhone'], email: ['email'], both: ['mobilePhone', 'email'] } as const

/** What administrators do with the accounts of users. */
export const accounts: Endpoints = {
  /** Activates the account, or gives an active one a new password. */
  'POST /gw/userReset/reset': ({ body, user }) => {
    const holder = accountOf(user, body)
    const given = { mobilePhone: body.phone, email: body.email }
    const values = Object.fromEntries(fieldsOf(body).map(field => [field, demand(given, field)]))
    // Checked before the password is set, so a refusal leaves the old one in force.
    if (Object.values(values).some(value => isTaken(value, holder))) throw new Refusal('手机或邮箱已被其他用户使用')
    holder.password = newPassword(demand(body, 'password'))
    change(user, holder, { ...values, isDisabled: '0' })
  },

  'POST /gw/userDisable/disable': ({ body, user }) => {
    const holder = accountOf(user, body)
    if (holder === user) throw new Refusal('不能禁用自己的账户')
    change(user, holder, { isDisabled: '1' })
  },

  /** Nobody signs in any more with what is unbound. */
  'POST /gw/userUnlink/unlink': ({ body, user }) =>
    change(user, accountOf(user, body), Object.fromEntries(fieldsOf(body).map(field => [field, '']))),

  'GET /gw/verificationCode/sendVerificationCode': ({ query }) => {
    rememberCode(demand(query, 'sendTarget'))
    return '验证码已发送'
  },

  'POST /gw/verificationCode/validateCode': ({ body, user }) => {
    const target = demand(body, 'sendTarget')
    checkCode(target, demand(body, 'code'))
    // Holds one target per user; a newly proven one replaces the last.
    proven().set(user.userId, target)
  },
}

function accountOf(user: User, args: Arguments<unknown>): User {
  demandRight(user, entityNamed('User'), 'update')
  const id = demand(args, 'userId')
  // A user of another organisation is answered like an unknown id.
  const holder = users().find(({ userId, oid }) => userId === id && oid === user.oid)
  if (!holder) throw new Refusal('用户不存在')
  // The proof is the caller's, but the target must be a sign-in name of the holder.
  const isProven = signInNames(holder).includes(proven().get(user.userId) ?? '')
  if (isAdministrator(id, user.oid) && !isProven) throw new Refusal('请先验证管理员的手机或邮箱')
  return holder
}

function fieldsOf(args: Arguments<unknown>) {
  const type = demand(args, 'type')
  // hasOwn also turns down inherited names such as 'toString'.
  if (!Object.hasOwn(accountFields, type)) throw new Refusal(`不支持的绑定类型 ${type}`)
  return accountFields[type as keyof typeof accountFields]
}

function change(user: User, holder: User, values: Record<string, string>) {
  updateRecord(user, entityNamed('User'), holder.userId, values)
  closeSessionsOf(holder)
}

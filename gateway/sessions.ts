import { Refusal } from './call.ts'
import { type User, users } from './organisation/people.ts'
import { state } from './state.ts'

interface Session {
  userId: string
  expires: number
  signedOut: boolean
}

const hour = 3_600_000
const lifetime = 2 * hour
/** How long an expired token still proves who asks for a new one. */
const grace = 30 * 24 * hour

const sessions = state(() => new Map<string, Session>())

/** Passwords that users gave for guarded entities since they signed in: "second", or the name of the entity. */
export const unlocked = state(() => new Map<string, Set<string>>())

export function openSession(user: User): string {
  const token = crypto.randomUUID()
  sessions().set(token, { userId: user.userId, expires: Date.now() + lifetime, signedOut: false })
  return token
}

/** The user whom a token stands for; the codes tell the client whether to renew it or to leave. */
export function userOf(token: string | undefined): User {
  const session = sessions().get(token ?? '')
  if (session?.signedOut) throw new Refusal('您已退出登录，请重新登录', '-100')
  const user = session && users().find(({ userId }) => userId === session.userId)
  if (!user || user.profile.isDisabled !== '0' || session.expires < Date.now()) throw new Refusal('登录已过期', '-400')
  return user
}

/**
 * Whether a token proves that its holder may get a new one for this user without a password: it was issued to the
 * same user and not signed out. In another company of the same phone number only a valid one counts.
 */
export function provesIdentity(token: string | undefined, wanted: User): boolean {
  const session = sessions().get(token ?? '')
  const holder = session && users().find(({ userId }) => userId === session.userId)
  if (!holder || session.signedOut) return false
  if (holder === wanted) return session.expires + grace >= Date.now()
  const { mobilePhone } = holder.profile
  return !!mobilePhone && mobilePhone === wanted.profile.mobilePhone && session.expires >= Date.now()
}

export function closeSession(token: string) {
  const session = sessions().get(token)
  if (session) close(session)
}

export function closeSessionsOf(user: User) {
  for (const session of sessions().values()) if (session.userId === user.userId) close(session)
}

function close(session: Session) {
  session.signedOut = true
  unlocked().delete(session.userId)
}

export function expireSessions() {
  for (const session of sessions().values()) session.expires = Math.min(session.expires, Date.now() - 1)
}

import { type Call, demand, type Endpoints, Refusal } from '../call.ts'
import { userOf } from '../sessions.ts'
import { state } from '../state.ts'

/** The sign-ins that wait at desktops, by what their codes say; true after a phone scanned one. */
const waiting = state(() => new Map<string, boolean>())

/** A desktop shows a code. A phone scans it, and then its user confirms that they want to sign in there. */
export const desktop: Endpoints<Call> = {
  'GET /login/desktop': ({ origin }) => {
    const uid = crypto.randomUUID()
    waiting().set(uid, false)
    return `TIV@@qrCodeUrl=${origin}/login/desktop?qrCodeUid=${uid}`
  },

  // Installations differ in where the phone is to answer.
  'POST /login/desktop': answerDesktop,
  'POST /gw/qrCodeState/update': answerDesktop,
}

function answerDesktop({ query, body }: Call) {
  const user = userOf(query.loginToken)
  const uid = demand(body, 'uid')
  const wasScanned = waiting().get(uid)
  const isConfirmed = body.state === 'accomplish'
  if (wasScanned === undefined || isConfirmed && !wasScanned) throw new Refusal('二维码已过期')
  if (!isConfirmed) return void waiting().set(uid, true)
  if (demand(body, 'userId') !== user.userId || demand(body, 'oid') !== user.oid) throw new Refusal('登录用户不一致')
  waiting().delete(uid)
}

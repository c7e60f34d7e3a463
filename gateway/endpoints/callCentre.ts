import { type Call, demand, type Endpoints, Refusal } from '../call.ts'
import { userOf } from '../sessions.ts'
import { state } from '../state.ts'

/** The number that the call centre connects a user with, until their phone asks for it. */
const connected = state(() => new Map<string, string>())

export const callCentre: Endpoints = {
  'POST /gw/callCenter/call/send': ({ body, user }) => {
    if (user.oid !== '1002') throw new Refusal('贵公司未开通呼叫中心')
    const callee = demand(body, 'callee')
    if (!/^[\d+-]{5,}$/.test(callee)) throw new Refusal(`号码 ${callee} 无法呼叫`)
    connected().set(user.userId, callee)
  },
}

/** What reaches the phone of a user from outside the client. */
export const connectedCalls: Endpoints<Call> = {
  'GET /sample/connected': ({ query }) => {
    const { userId } = userOf(demand(query, 'loginToken'))
    const number = connected().get(userId) ?? null
    connected().delete(userId)
    return number
  },
}

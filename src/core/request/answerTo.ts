import { quietly } from './gwRequest.ts'
import { isLost, type ResponseData } from './types.ts'
import { rememberUser } from '../session.ts'
import { pause } from '@/platform/index.ts'

/** Asks until the server answers, which may take long without a network. */
export async function answerTo<Data>(ask: () => Promise<ResponseData<Data>>): Promise<ResponseData<Data>> {
  const isSameUser = rememberUser()
  for (let left = 3; ; left--) {
    const reply = await quietly(ask)
    // A server that sends something else than answers may do so for long.
    if (!isLost(reply) || reply.reason === 'http' && left <= 1) return reply
    await pause(2000)
    if (!isSameUser()) return reply
  }
}

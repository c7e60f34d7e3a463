import { type Call, type Endpoints, type Envelope, Refusal, type UserCall } from './router.ts'

/** Endpoints that need no sign-in. */
const open: Endpoints<Call> = {}

/** Endpoints of a signed-in user, one file for each family. */
const signedIn: Endpoints = {}

export async function answer(call: Call): Promise<Envelope> {
  const name = `${call.method} ${call.path}`
  try {
    const endpoint = open[name]
    if (endpoint) return accepted(await endpoint(call))
    const guarded = signedIn[name]
    if (!guarded) throw new Refusal(`样例组织没有接口 ${name}`)
    return accepted(await guarded(call as UserCall))
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { error_code: error.code, error_msg: error.message, data: error.data }
  }
}

const accepted = (data: unknown): Envelope => ({ error_code: 0, error_msg: '', data: data ?? null })

import { type Envelope, FileReply, separate } from './call.ts'
import { answer } from './gateway.ts'

type Parts = { query?: Record<string, string>; body?: Record<string, unknown>; token?: string }

/** Calls the gateway as the client would, without HTTP: `call('GET /gw/user/UserExit', { token })`. */
export async function call<T = unknown>(endpoint: string, { query = {}, body = {}, token }: Parts = {}) {
  const [method = '', path = ''] = endpoint.split(' ')
  const address = token ? { loginToken: token, ...query } : query
  const { content } = await answer({ method, path, ...separate(address, body), origin: 'http://127.0.0.1' })
  if (content instanceof FileReply) throw new Error(`${endpoint} answers with a file`)
  return content as Envelope & { data: T }
}

export async function signIn(mobilePhone = '13800000001', organizationId = '1001') {
  const query = { mobilePhone, password: 'Tiv-sample-1', organizationId }
  const { data } = await call<{ loginToken: string }>('GET /appLogin/login', { query })
  return data.loginToken
}

/** Whom `startOver` signed in: their tokens. */
export let [manager, clerk] = ['', '']

/** Brings the sample organisation back as every start does, and signs two colleagues in. */
export async function startOver() {
  await call('POST /sample/reset')
  manager = await signIn()
  clerk = await signIn('13800000002')
}

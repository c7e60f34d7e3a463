/** What most members answer. */
export interface ScriptResult {
  success: boolean
  data?: unknown
  msg?: string
}

export const done = (data?: unknown): ScriptResult => ({ success: true, ...data !== undefined && { data } })
export const fail = (msg: string): ScriptResult => ({ success: false, msg })

type Reason = 'miss param' | 'not match param' | 'typeof error param'

/** Why a member did nothing: the wrong argument, by its name. */
export const wrong = (member: string, reason: Reason, argument: string) =>
  fail(`Function ${member} error: ${reason} "${argument}"`)

/** The first argument that is absent. */
export function missing(member: string, given: object): ScriptResult | undefined {
  const [name] = Object.entries(given).find(([, value]) => value === undefined || value === null || value === '') ?? []
  return name === undefined ? undefined : wrong(member, 'miss param', name)
}

/** Never leave the client, wherever they stand. */
export const credentials = [
  'loginToken', 'token', 'sessionKey', 'userpass', 'password', 'new_password', 'q_password', 'one_paddss', 'zc_paddss',
]

/** A copy that a script may have. */
export const withoutCredentials = (value: unknown): unknown => value === undefined ? undefined
  : JSON.parse(JSON.stringify(value, (name, part: unknown) => credentials.includes(name) ? undefined : part))

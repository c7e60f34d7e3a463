import type { SampleUser } from './organisation/accounts.ts'

/** What an endpoint is given. Each argument stands only where the client has to put it: in the address or in the body. */
export interface Call {
  method: string
  path: string
  query: Record<string, string>
  body: Record<string, unknown>
  /** The origin that the client spoke to, without a trailing "/". */
  origin: string
  token: string
}

/** A call by a signed-in user. */
export interface UserCall extends Call {
  user: SampleUser
}

/** An endpoint answers with the `data` of the reply, or throws a `Refusal`. */
export type Endpoint<C extends Call = UserCall> = (call: C) => unknown

/** Endpoints by method and path: `'POST /gw/entity/adv-queryZn': ({ body, user }) => ...`. */
export type Endpoints<C extends Call = UserCall> = Record<string, Endpoint<C>>

export interface Envelope {
  error_code: number | string
  error_msg: string
  data: unknown
}

export class Refusal extends Error {
  constructor(message: string, readonly code: number | string = 1, readonly data: unknown = null) {
    super(message)
  }
}

/** The text of an argument; a missing one is refused by name, as a real server would. */
export function demand(args: Record<string, unknown>, name: string): string {
  const value = args[name]
  if (value === undefined || value === null || value === '') throw new Refusal(`缺少参数 ${name}`)
  return String(value)
}

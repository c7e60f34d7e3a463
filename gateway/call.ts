import type { User } from './organisation/people.ts'

/** What an endpoint is given. */
export interface Call {
  method: string
  path: string
  query: Arguments<string>
  body: Arguments<unknown>
  /** The origin that the client spoke to, without a trailing "/". */
  origin: string
}

/**
 * Arguments from one place, the address or the body. An argument that is read from one place
 * but was sent in the other is refused, so a client cannot get used to a server that looks everywhere.
 */
export type Arguments<T> = Readonly<Record<string, T | undefined>>

/** A call by a signed-in user. */
export interface UserCall extends Call {
  user: User
  token: string
}

/** An endpoint answers with the `data` of the reply, or throws a `Refusal`. */
export type Endpoint<C extends Call = UserCall> = (call: C) => unknown

/** Endpoints by method and path: `'POST /gw/entity/adv-queryZn': ({ body, query, user }) => ...`. */
export type Endpoints<C extends Call = UserCall> = Record<string, Endpoint<C>>

export interface Envelope {
  error_code: number | string
  error_msg: string
  data: unknown
}

/** A reply that is no envelope: a picture or a file, or a text that is written piece by piece. */
export class FileReply {
  constructor(readonly type: string, readonly content: string | Buffer | AsyncIterable<string>, readonly status = 200) {}
}

export class Refusal extends Error {
  constructor(message: string, readonly code: number | string = 1, readonly data: unknown = null) {
    super(message)
  }
}

/** The text of an argument; a missing one is refused by name, as a real server would. */
export function demand(args: Arguments<unknown>, name: string): string {
  const value = args[name]
  if (value === undefined || value === null || value === '') throw new Refusal(`缺少参数 ${name}`)
  return String(value)
}

export function separate(query: Record<string, string>, body: Record<string, unknown>) {
  return { query: only(query, body, '请求体'), body: only(body, query, '地址') }
}

function only<T>(args: Record<string, T>, elsewhere: Record<string, unknown>, place: string): Arguments<T> {
  return new Proxy(args, {
    get(target, name: string) {
      if (Object.hasOwn(target, name)) return target[name]
      if (Object.hasOwn(elsewhere, name)) throw new Refusal(`参数 ${name} 不应放在${place}中`)
      return undefined
    },
  })
}

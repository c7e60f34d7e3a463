import { gwRequest } from './gwRequest.ts'
import type { ShapeOf } from './shape.ts'

// The last argument of each shows what the reply looks like, and what stands where the server sends nothing: `[]` for a
// list, `{ rows: [], isOpen: false }` for a record, `needed()` for what the call is made for. Only texts may be left out.

/** Everything that a GET sends travels in the address. */
export const get = <T = unknown>(path: string, query?: object, ...[shape]: ShapeOf<T>) =>
  gwRequest<T>(path, { durl: { ...query }, shape })

/** Where others are to be read fresh after a write, its path belongs into `freshness.ts`. `body` travels as JSON, `query` in the address. */
export const post = <T = unknown>(path: string, body: object = {}, query?: object, ...[shape]: ShapeOf<T>) =>
  gwRequest<T>(path, { method: 'POST', data: { ...body }, durl: { ...query }, shape })

export const postForm = <T = unknown>(path: string, body: object) =>
  gwRequest<T>(path, { method: 'POST', data: { ...body }, header: { 'content-type': 'application/x-www-form-urlencoded' } })

import { gwRequest } from './gwRequest.ts'

/** Everything that a GET sends travels in the address. */
export const get = <T = unknown>(path: string, query?: object) =>
  gwRequest<T>(path, { durl: { ...query } })

/** `body` travels as JSON, `query` in the address. */
export const post = <T = unknown>(path: string, body: object = {}, query?: object) =>
  gwRequest<T>(path, { method: 'POST', data: { ...body }, durl: { ...query } })

export const postForm = <T = unknown>(path: string, body: object) =>
  gwRequest<T>(path, { method: 'POST', data: { ...body }, header: { 'content-type': 'application/x-www-form-urlencoded' } })

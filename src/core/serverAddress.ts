import { storage } from './storage.ts'

/** The chosen organisation's server, without a trailing "/"; the client's own origin while none is known. */
export function serverAddress(): string {
  const address = storage.get('userinfo')?.serviceurl || storage.get('domain_list') || location.origin
  return address.replace(/\/$/, '')
}

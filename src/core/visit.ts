import { company } from './company.ts'
import type { Credentials } from './request/types.ts'
import { presentCredentials } from './session.ts'
import { type Query, readAddress } from '@/platform/index.ts'

export const sharedPages = { folder: 'views/share/applets/', first: 'views/share/applets/render-index' }

/** Servers besides our own that may ask for the token of a card, and send form and scripts. */
const settings = import.meta.env as Record<string, string | undefined>
const knownServers = (settings.VITE_SHARE_SERVERS ?? '').split(',').filter(Boolean)

/**
 * The token of what was shared stands in the address: as `formToken` in a link, as `token` in a card. After a reload, it may
 * stand in the address of a page below.
 */
export const visitIn = (addresses: readonly string[]) => addresses.map(visitAt).find(visit => visit) ?? null

const tokenIn = ({ formToken, token }: Query) => formToken || token

/** The client may be open already, perhaps for a colleague: what was shared then begins a visit of its own. */
export function isOtherVisit(query: Query): boolean {
  const token = tokenIn(query)
  return !!token && token !== presentCredentials().token
}

function visitAt(address: string): Credentials | null {
  const { path, query } = readAddress(address)
  const token = tokenIn(query)
  if (!path.startsWith(sharedPages.folder) || !token) return null
  const named = query.serviceUrl?.replace(/\/$/, '') ?? ''
  return { address: knownServers.includes(named) ? named : company.request_url, token, owner: `visit ${token}` }
}

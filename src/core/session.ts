import { appConfig } from './appConfig.ts'
import { company } from './company.ts'
import { getWXcode } from './globalData.ts'
import type { Credentials, ResponseData } from './request/types.ts'
import { storage } from './storage.ts'
import type { UserInfo } from './userinfo.ts'
import { emitEvent, isAtWork, isRestart, modal, muteNotices, reLaunch, setAppBadge, toast, withdrawQuestions } from '@/platform/index.ts'

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    /** The session was renewed without the user; pages that hold the old token load again. */
    reloadtask: void
  }
}

/** What the session needs from the store that signs users in; the start-up code hands it over. */
export interface SessionKeeper {
  /** Gets a new token without asking the user. A refusal ends the session, any other failure leaves it as it is. */
  renew(): Promise<ResponseData>
  signOut(credentials: Credentials): unknown
  forgetPassword(): void
}

/** In milliseconds. A server that refuses each new token at once would be asked for another without end. */
const renewalPause = 10_000

type State = { name: 'idle' } | { name: 'renewing'; renewal: Promise<ResponseData> } | { name: 'leaving'; reason?: string }

let state: State = { name: 'idle' }
let keeper: SessionKeeper | null = null
let lastRenewal = { token: '', time: 0 }
const resets = new Set<() => void>()

export const keepSession = (next: SessionKeeper) => void (keeper = next)

/** The token of somebody who is not signed in, but opens what was shared with them. */
let visit: Credentials | undefined

/** A visit lasts until the client closes. Whoever is signed in on the same phone stays so, but their session is not used. */
export const beginVisit = (credentials: Credentials) => void (visit = credentials)

export const isVisit = () => !!visit

export const signedInUser = (): UserInfo | undefined => visit ? undefined : storage.get('userinfo')

export const isLeaving = () => state.name === 'leaving'

export function presentCredentials(): Credentials {
  if (visit) return visit
  const user = signedInUser()
  const chosen = storage.get('domain_list') ?? ''
  // A developer's address must not stay on a phone.
  if (chosen.includes('localhost')) storage.set('domain_list', '')
  const address = (user ? user.serviceurl : chosen)?.replace(/\/$/, '')
  return {
    address: address || company.request_url,
    token: user?.loginToken ?? '',
    owner: user ? `${user.userId} ${user.oid}` : '',
  }
}

/** How many sessions have ended since the client started, also by a change of the company. */
let ended = 0

/** Returns a check whether the user is still signed in, to the same company. Who comes back has been told what was lost. */
export function rememberUser(): () => boolean {
  const [{ owner }, before] = [presentCredentials(), ended]
  return () => presentCredentials().owner === owner && ended === before
}

/** For stores that keep what belongs to a user: cached lists, rights, settings. */
export function onSessionReset(reset: () => void): () => void {
  resets.add(reset)
  return () => void resets.delete(reset)
}

export function resetCaches() {
  ended++
  setAppBadge(0)
  for (const reset of [...resets]) reset()
  storage.remove('allAppList')
  storage.remove('count')
}

/** Ends the session on this phone. */
export function clearDate() {
  resetCaches()
  storage.remove('userinfo')
}

/**
 * Whether the last user is still signed in when the client starts; outside the messenger that takes a remembered password,
 * unless the client itself started anew.
 */
export function resumeSession(): boolean {
  const last = storage.get('cache_loginParams')
  const isKnown = last && last.userpass || getWXcode() || isRestart
  if (signedInUser()?.loginToken && isKnown) return true
  storage.remove('userinfo')
  return false
}

interface Leaving {
  /** What the user has to confirm before the sign-in page opens. */
  notice?: string
  /** What the sign-in page tells them in passing. */
  reason?: string
  signOut?: boolean
}

/** For a session that ends by itself. What was on its way does not get there: its user has to read that, and not in passing. */
const farewell = (text: string): Leaving =>
  text && isAtWork() ? { notice: `${text}，没有提交完的内容请核对后重新填写` } : { reason: text }

/**
 * Leaves for the sign-in page, once. Until it shows, calls settle unsent and what pages want to say is dropped,
 * so that the user reads one notice at most.
 */
export async function leaveSession({ notice, reason, signOut = false }: Leaving = {}) {
  if (isLeaving()) return
  state = { name: 'leaving', reason }
  if (signOut) keeper?.signOut(presentCredentials())
  keeper?.forgetPassword()
  clearDate()
  withdrawQuestions()
  const read = notice && modal({ title: '提示', content: notice, showCancel: false, confirmText: '返回', confirmColor: '#999' })
  muteNotices(true)
  await read
  reLaunch({ path: appConfig.signInPage })
}

/** The sign-in page is there: from now on, calls go out again. */
export function arriveAtSignIn() {
  const reason = state.name === 'leaving' && state.reason
  state = { name: 'idle' }
  muteNotices(false)
  if (reason) toast(reason)
}

function renewSession(expired: string): Promise<ResponseData> {
  if (state.name === 'renewing') return state.renewal
  const { token } = presentCredentials()
  const renewing: State = { name: 'renewing', renewal: keeper!.renew().finally(end).then(finish) }
  state = renewing
  return renewing.renewal

  function end() {
    if (state === renewing) state = { name: 'idle' }
  }

  function finish(result: ResponseData) {
    const present = presentCredentials().token
    if (result.success) {
      lastRenewal = { token: present, time: Date.now() }
      emitEvent('reloadtask')
    } else if (result.reason === 'refused' && present === token) {
      void leaveSession(farewell(result.msg || expired))
    }
    return result
  }
}

export interface SessionReply {
  code: number | string
  message: string
  sentAs: Credentials
  repeated: boolean
}

/**
 * "repeat": the call is to be sent again with the present token. A failure: it waited for a new token, but none came. Nothing:
 * the reply stands.
 */
type Verdict = 'repeat' | ResponseData | void

/** Settles when the user's own step that ends the session is done. */
let ending: Promise<unknown> = Promise.resolve()

/**
 * For a step that ends the session by itself, such as a new password. Other calls may be refused before its answer is there:
 * they wait for it, and do not tell the user that the session has ended.
 */
export function endsSessionItself<T>(doing: Promise<T>): Promise<T> {
  ending = doing.catch(() => {})
  return doing
}

export async function judgeReply({ code, message, sentAs, repeated }: SessionReply): Promise<Verdict> {
  // A page beside the client has no keeper, and a visit cannot be renewed: neither may end the session.
  if (!keeper || visit || !endsSession(code, message) || isLeaving() || !isSameUser(sentAs)) return
  const needsNewToken = code === '-400' || state.name === 'renewing' || isOutdated(sentAs)
  if (needsNewToken) return repeated ? undefined : waitForToken(sentAs, message)
  if (code === '-100') void ending.then(() => isSameUser(sentAs) && !isOutdated(sentAs) ? leaveSession({ notice: farewell(message).notice ?? message }) : undefined)
  if (code === '-402') void leaveSession({ ...farewell(message), signOut: true })
  if (code === 401) void leaveSession()
}

async function waitForToken(sentAs: Credentials, message: string): Promise<Verdict> {
  if (state.name !== 'renewing') {
    if (isOutdated(sentAs)) return 'repeat'
    const isNew = sentAs.token === lastRenewal.token && Date.now() < lastRenewal.time + renewalPause
    if (isNew) return
  }
  const renewal = await renewSession(message)
  if (isSameUser(sentAs) && (renewal.success || isOutdated(sentAs))) return 'repeat'
  return renewal.reason === 'refused' ? undefined : renewal
}

const isOutdated = ({ token }: Credentials) => token !== presentCredentials().token

/** Never for somebody who signed in since the call was sent, nor for another company. */
const isSameUser = ({ owner }: Credentials) => !!owner && owner === presentCredentials().owner

const endsSession = (code: number | string, message: string) =>
  code === '-100' || code === '-400' || code === '-402' || (code === 401 && /sign|appid/.test(message))

import { appConfig } from '../appConfig.ts'
import { logError } from '../errorLog.ts'
import { isLeaving, isVisit, judgeReply, presentCredentials, rememberUser } from '../session.ts'
import { writeQuery } from './address.ts'
import { needsFreshReply } from './freshness.ts'
import { fill, lacking } from './shape.ts'
import { failedText, failure, lackingText, type RequestOptions, ResponseData, unsent } from './types.ts'
import { currentPage, type HttpOutcome, isAtText, isAtWork, isOnline, networkText, notice, pause, redirectTo, send, timeoutText, toast, toastUnlessTold } from '@/platform/index.ts'

/** Calls that open a session: no token is added to them, and their replies never end or renew a session. */
const signInPaths = [
  '/appLogin/login', '/appLogin/sendSecurityCode', '/appLogin/noPasswordlogin', '/appLogin/findPasswordVerifySecurityCode',
  '/appLogin/updateUserPassword', '/appLogin/findPasswordSecurityCode', '/appLogin/getAllUserByLonin', '/wx/getRequestCodeUrl',
]

const signsIn = (path: string) => signInPaths.includes(path) || path.startsWith('/worklogin/')

const permissionPage = 'views/error/permission'

/** Calls without a session, or for one that they name. */
const isApart = (path: string, { credentials }: RequestOptions) => signsIn(path) || !!credentials

let isQuiet = false

/** For what the client asks by itself, again and again: the user is not told each time that no answer came. */
export function quietly<Asked>(ask: () => Asked): Asked {
  isQuiet = true
  try {
    return ask()
  } finally {
    isQuiet = false
  }
}

/**
 * The only client of the gateway. It never rejects: every call settles, a failed one with a `reason` and a `msg` to show. `msg`
 * is empty when the user learns it in another way, or need not. Where a caller does not tell that no answer came, this does.
 */
export async function gwRequest<T = unknown>(path: string, options: RequestOptions = {}): Promise<ResponseData<T>> {
  const [isStillThere, tells] = [rememberUser(), !isQuiet]
  // What a tap begins is at work as soon as its first call is out.
  const isSent = Promise.resolve().then(isAtWork)
  /** What is only read while nobody looks is read again when they do: they need not know that it got lost. */
  const isPassing = async () => tells && document.hidden && !isApart(path, options) && !await isSent
  if (!isOnline()) return await isPassing() ? unsent() : offlineFailure(tells && !options.credentials)
  const result = await perform<T>(path, options, tells).catch(failUnforeseen<T>)
  if (appConfig.replyDelay) await pause(appConfig.replyDelay)
  // The sign-in pages tell their failures themselves, and nobody waits for an answer after signing out.
  if (isApart(path, options)) return result
  // Neither reply nor failure may reach the pages of the next user.
  if (!isStillThere()) return failure('refused')
  if (tells && (result.reason === 'timeout' || result.reason === 'offline')) {
    if (await isPassing()) result.msg = ''
    else toastUnlessTold(result.msg)
  }
  return result
}

async function perform<T>(path: string, options: RequestOptions, tells: boolean): Promise<ResponseData<T>> {
  const apart = isApart(path, options)
  if (isLeaving() && !apart) return failure('refused')

  const timed = needsFreshReply(path) ? withTime(options) : options
  for (let repeated = false; ; repeated = true) {
    const sentAs = options.credentials ?? presentCredentials()
    const token = signInPaths.includes(path) ? '' : sentAs.token
    const result = read<T>(path, await send(write(sentAs.address + path, token, timed)), options.shape)
    if (apart || result.code === undefined) return result
    result.msg ||= failedText

    // What is refused may be a save: its user reads that, and keeps what they have typed, there or on another page by now.
    if (result.code === '-403' && tells && !isAtWork() && !isVisit() && sentAs.token === presentCredentials().token) {
      openPermissionPage()
      return failure('refused')
    }
    const verdict = await judgeReply({ code: result.code, message: result.msg, sentAs, repeated })
    if (verdict !== 'repeat') return verdict as ResponseData<T> | undefined ?? result
  }
}

function withTime(options: RequestOptions): RequestOptions {
  const place = options.data ? 'data' : 'durl'
  return { ...options, [place]: { ...options[place], times: Date.now() } }
}

function write(address: string, token: string, options: RequestOptions) {
  const method = (options.method ?? 'GET').toUpperCase()
  const headers = options.header ?? { 'Content-Type': 'application/json' }
  const data = { ...options.data, ...options.condition, ...options.fields }
  const pairs = [token ? { loginToken: token } : {}, options.durl, options.query]
  const timeout = appConfig.timeouts.request
  if (method === 'GET') return { url: address + writeQuery(...pairs, data), method, headers, timeout }
  const isForm = Object.values(headers).some(value => value.startsWith('application/x-www-form-urlencoded'))
  const body = isForm ? writeQuery(data).slice(1) : JSON.stringify(data)
  return { url: address + writeQuery(...pairs), method, headers, body, timeout }
}

interface Envelope {
  error_code: number | string
  error_msg?: string
  data: unknown
}

function read<T>(path: string, { status, data, failure: cause }: HttpOutcome, shape: unknown): ResponseData<T> {
  if (cause === 'timeout') return failure('timeout', timeoutText)
  if (cause) return failure('offline', networkText)
  const isFine = status >= 200 && status <= 299
  // Also with an HTTP error, the server may have words of its own.
  if (!isEnvelope(data) || !isFine && (data.error_code === 0 || !data.error_msg)) return failure('http', failedText)
  const result = new ResponseData<T>().setData(data.data as T)
  if (data.error_code === 0) return shape === undefined ? result : complete(result, shape)
  // A proxy did not wait, or the server broke off: nobody knows what became of the call. Whoever signs in simply tries again.
  const reason = status < 500 || signsIn(path) ? 'refused' : 'http'
  return Object.assign(result.setSuccess(false).setMsg(data.error_msg ?? ''), { reason, code: data.error_code })
}

/** A reply that lacks what it is for counts as failed. */
function complete<T>(result: ResponseData<T>, shape: unknown): ResponseData<T> {
  const isBlank = (result.data ?? '') === ''
  const filled = fill(result.data, shape)
  return filled === lacking ? failure('http', lackingText) : Object.assign(result, { data: filled as T, isBlank })
}

const isEnvelope = (data: unknown): data is Envelope => typeof data === 'object' && data !== null && 'error_code' in data

/** Errors of our own end in words, too, for the user who waits. */
export function failUnforeseen<T>(error: unknown): ResponseData<T> {
  logError(error)
  return failure('http', failedText)
}

const offlineText = '没有连接到网络'
const offlinePause = 2000
let toldOffline = false

/** A named session has ended, and nobody waits for its calls. */
function offlineFailure<T>(tells: boolean): ResponseData<T> {
  if (tells) tellOffline()
  return unsent(offlineText)
}

function tellOffline() {
  // A dialog would swallow the next letters of somebody who types in a form.
  if (isAtText()) return toast(offlineText)
  if (!toldOffline) void notice(offlineText)
  toldOffline = true
  setTimeout(() => { toldOffline = false }, offlinePause)
}

function openPermissionPage() {
  if (currentPage.value?.route.path !== permissionPage) redirectTo({ path: permissionPage })
}

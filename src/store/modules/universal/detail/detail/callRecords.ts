import { type CallRecord, callRecordOf } from './callRecord.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { failure, type ResponseData } from '@/core/request/types.ts'
import { onSessionReset, presentCredentials, rememberUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { soundSeconds, toast } from '@/platform/index.ts'
import { advQuery, equals } from '@/services/advQuery.ts'
import { req_add } from '@/services/universal/records.ts'
import type { Call } from '@/utils/calls/call.ts'
import { traceCall } from '@/utils/calls/trace.ts'
import { recordChanged } from '@/utils/changes.ts'

/** A call that the server has not confirmed. */
interface WaitingCall {
  owner: string
  /** Only calls that were dialled one after the other have an index. */
  call: Pick<Call, 'id' | 'number' | 'customer' | 'start' | 'end' | 'index'>
  /** Missing until the call is over and its recording stored. */
  record?: CallRecord
  /** It went out, and may have arrived. */
  isSent?: boolean
  /** It was tried and not filed: since when the server refuses it, 0 where something else was the reason. */
  refusedSince?: number
  /** Earlier versions counted instead. */
  refusals?: number
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Calls that are still to be filed. */
    waitingCalls: WaitingCall[]
  }
}

const waiting = () => (storage.get('waitingCalls') ?? []).map(({ refusals, ...each }): WaitingCall =>
  refusals ? { ...each, refusedSince: Date.now() } : each)
const without = (id: number) => waiting().filter(({ call }) => call.id !== id)
const change = (id: number, changes: Partial<WaitingCall>) =>
  storage.set('waitingCalls', waiting().map(each => each.call.id === id ? { ...each, ...changes } : each))

/** Calls that this start of the client will finish itself; what an earlier one left behind is filed as it stands. */
const underway = new Set<number>()
onSessionReset(() => underway.clear())

/** Notes a call that has begun: phones may end the client before the call. */
export function keepCall({ id, number, customer, start, index }: Call) {
  underway.add(id)
  storage.set('waitingCalls', [...waiting(), { owner: presentCredentials().owner, call: { id, number, customer, start, index } }])
}

const recordsCalls = () => storage.get('soundRecordingStatus') === 1

/** Files a finished call, with the recording if that is stored. Without a network it waits for the next one. */
export async function Add_CALL_RECORD(call: Call, path = '') {
  const { id, index, recording } = call
  traceCall(index, '9.开始监听通讯记录上传')
  const isOn = recordsCalls()
  const seconds = isOn && recording ? await soundSeconds(recording.path) ?? 0 : 0
  const record = callRecordOf(call, { isOn, seconds, path })
  traceCall(index, { key: '10.通讯记录上传参数', value: JSON.stringify(record), field: 'uploadCommunicationInfo' })
  change(id, { record })
  underway.delete(id)
  await fileCalls()
}

let running: Promise<void> | undefined

/** Sends what waits, one call after the other. What is added meanwhile goes out too. */
export const fileCalls = () => running ??= sendAll().finally(() => { running = undefined })

async function sendAll() {
  /** What failed before has failed again: only new calls still go out. */
  let isOver = false
  let failed: WaitingCall | undefined
  for (let next = nextOf(isOver); next; next = nextOf(isOver)) {
    const outcome = await file(next)
    if (outcome === 'waits') return
    if (outcome === 'failed' && wasTried(next)) isOver = true
    else if (outcome === 'failed') failed = next
  }
  // The server may only have been busy for a moment.
  if (isOver && failed) toast(failed.call.index ? '添加通话记录错误' : '通话记录上传失败')
}

const wasTried = ({ refusedSince }: WaitingCall) => refusedSince !== undefined

/** New calls come first, then what has waited longest for another try: nothing that is always refused holds others up. */
function nextOf(isOver: boolean) {
  const { owner } = presentCredentials()
  const own = waiting().filter(({ owner: theirs, call: { id } }) => theirs === owner && !underway.has(id))
  return own.find(each => !wasTried(each)) ?? (isOver ? undefined : own[0])
}

/** A server that is being renewed refuses many within seconds, but none for so long. */
const longestRefusal = 7 * 86_400_000

async function file(filed: WaitingCall): Promise<'filed' | 'failed' | 'waits'> {
  const { call, isSent, refusedSince } = filed
  const isSameUser = rememberUser()
  const record = filed.record ?? callRecordOf({ ...call, end: Date.now() }, { isOn: recordsCalls(), seconds: 0, path: '' })
  const reply = await send(call.id, record, !!isSent)
  if (reply.success) {
    traceCall(call.index, '11.通讯记录上传成功')
    storage.set('waitingCalls', without(call.id))
    recordChanged({ entity: 'CallRecord', how: 'created' })
    return 'filed'
  }
  traceCall(call.index, { key: '11.通讯记录上传失败', value: reply.msg, field: 'uploadCommunication' })
  // Without a network, nothing else arrives either. Who signed out is answered that nothing counts, also if they are back by now.
  if (reply.reason === 'offline' || !isSameUser()) return 'waits'
  const isRefused = reply.reason === 'refused'
  const since = refusedSince || (isRefused ? Date.now() : 0)
  const isHopeless = isRefused && Date.now() - since > longestRefusal
  storage.set('waitingCalls', [...without(call.id), ...isHopeless ? [] : [{ ...filed, record, isSent: !isRefused, refusedSince: since }]])
  return 'failed'
}

/** What does not arrive is sent again by itself: that is no news to its user. */
async function send(id: number, record: CallRecord, isSent: boolean): Promise<ResponseData> {
  const found = isSent ? await quietly(() => findCall(record)) : undefined
  if (found && (!found.success || found.isBlank)) return failure(found.reason === 'offline' ? 'offline' : 'http', found.msg)
  if (found?.data.data.length) return found
  // The client may end before the answer comes.
  change(id, { record, isSent: true })
  const reply = await quietly(() => req_add('CallRecord', { ...record }))
  if (reply.isUnsent) change(id, { isSent })
  return reply
}

/** Nobody begins two calls to one number in the same second. */
function findCall({ cdpn, startTime, owningUser }: CallRecord) {
  const filters = [equals('cdpn', cdpn), equals('startTime', startTime), equals('owningUser', owningUser)]
  return advQuery({ entity: 'CallRecord', fields: 'callRecordId', group: { type: 'AND', filters }, page: 1 })
}

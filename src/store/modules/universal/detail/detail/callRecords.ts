import { type CallRecord, callRecordOf } from './callRecord.ts'
import { failure, type ResponseData } from '@/core/request/types.ts'
import { onSessionReset, presentCredentials } from '@/core/session.ts'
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
  /** How often the server did not file it. */
  refusals?: number
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Calls that are still to be filed. */
    waitingCalls: WaitingCall[]
  }
}

const waiting = () => storage.get('waitingCalls') ?? []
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
  const { owner } = presentCredentials()
  const triedAgain = new Set<number>()
  for (let next = nextOf(owner, triedAgain); next; next = nextOf(owner, triedAgain)) {
    if (next.refusals) triedAgain.add(next.call.id)
    if (owner !== presentCredentials().owner || !await file(next)) return
  }
}

/** What was refused comes last, so that it holds nothing up. */
function nextOf(owner: string, done: ReadonlySet<number>) {
  const own = waiting().filter(({ owner: theirs, call: { id } }) => theirs === owner && !underway.has(id) && !done.has(id))
  return own.find(({ refusals }) => !refusals) ?? own[0]
}

/** False when the calls have to wait on. */
async function file(filed: WaitingCall): Promise<boolean> {
  const { call, isSent, refusals = 0 } = filed
  const record = filed.record ?? callRecordOf({ ...call, end: Date.now() }, { isOn: recordsCalls(), seconds: 0, path: '' })
  const reply = await send(call.id, record, !!isSent)
  if (reply.success) {
    traceCall(call.index, '11.通讯记录上传成功')
    storage.set('waitingCalls', without(call.id))
    recordChanged({ entity: 'CallRecord', how: 'created' })
    return true
  }
  traceCall(call.index, { key: '11.通讯记录上传失败', value: reply.msg, field: 'uploadCommunication' })
  // Without a network, nothing else arrives either. Who signed out is answered that nothing counts.
  if (reply.reason === 'offline' || filed.owner !== presentCredentials().owner) return false
  // The server may only be busy: it is asked once more at once, and again with the next call.
  if (refusals === 1) toast(call.index ? '添加通话记录错误' : '通话记录上传失败')
  storage.set('waitingCalls', [...without(call.id), { ...filed, record, isSent: reply.reason !== 'refused', refusals: refusals + 1 }])
  return true
}

async function send(id: number, record: CallRecord, isSent: boolean): Promise<ResponseData> {
  const found = isSent ? await findCall(record) : undefined
  if (found && (!found.success || found.isBlank)) return failure(found.reason === 'offline' ? 'offline' : 'http', found.msg)
  if (found?.data.data.length) return found
  // The client may end before the answer comes.
  change(id, { record, isSent: true })
  const reply = await req_add('CallRecord', { ...record })
  if (reply.isUnsent) change(id, { isSent })
  return reply
}

/** Nobody begins two calls to one number in the same second. */
function findCall({ cdpn, startTime, owningUser }: CallRecord) {
  const filters = [equals('cdpn', cdpn), equals('startTime', startTime), equals('owningUser', owningUser)]
  return advQuery({ entity: 'CallRecord', fields: 'callRecordId', group: { type: 'AND', filters }, page: 1 })
}

import { type CallRecord, callRecordOf } from './callRecord.ts'
import { presentCredentials } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { soundSeconds, toast } from '@/platform/index.ts'
import { advQuery, equals } from '@/services/advQuery.ts'
import { req_add } from '@/services/universal/records.ts'
import type { Call } from '@/utils/calls/call.ts'
import { traceCall } from '@/utils/calls/trace.ts'
import { recordChanged } from '@/utils/changes.ts'

/** A finished call that the server has not confirmed. */
interface WaitingRecord {
  owner: string
  record: CallRecord
  /** Under what the trace keeps its steps. */
  index: number | string
  /** It went out without an answer. */
  isUnsure?: boolean
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Finished calls that are still to be filed. */
    callRecords: WaitingRecord[]
  }
}

const waiting = () => storage.get('callRecords') ?? []
const isSame = (one: WaitingRecord, other: WaitingRecord) => JSON.stringify(one.record) === JSON.stringify(other.record)
const remove = (filed: WaitingRecord) => storage.set('callRecords', waiting().filter(each => !isSame(each, filed)))

/** Files a finished call, with the recording if that is stored. Without a network it waits for the next one. */
export async function Add_CALL_RECORD(call: Call, path = '') {
  const { owner } = presentCredentials()
  const { index, recording } = call
  traceCall(index, '9.开始监听通讯记录上传')
  const isOn = storage.get('soundRecordingStatus') === 1
  const seconds = isOn && recording ? await soundSeconds(recording.path) ?? 0 : 0
  const record = callRecordOf(call, { isOn, seconds, path })
  traceCall(index, { key: '10.通讯记录上传参数', value: JSON.stringify(record), field: 'uploadCommunicationInfo' })
  storage.set('callRecords', [...waiting(), { owner, record, index }])
  await fileCalls()
}

let running: Promise<void> | undefined

/** Sends what waits, one call after the other. What is added meanwhile goes out too. */
export const fileCalls = () => running ??= sendAll().finally(() => { running = undefined })

async function sendAll() {
  const { owner } = presentCredentials()
  const next = () => waiting().find(each => each.owner === owner)
  for (let filed = next(); filed; filed = next()) {
    if (owner !== presentCredentials().owner || !await file(filed)) return
    remove(filed)
  }
}

/** False when the call has to wait on. */
async function file(filed: WaitingRecord): Promise<boolean> {
  const { record, index, isUnsure } = filed
  const known = isUnsure ? await isFiled(record) : false
  if (known === null) return false
  const { success, reason, msg } = known ? { success: true } : await req_add('CallRecord', { ...record })
  if (success) {
    traceCall(index, '11.通讯记录上传成功')
    recordChanged({ entity: 'CallRecord', how: 'created' })
    return true
  }
  traceCall(index, { key: '11.通讯记录上传失败', value: msg, field: 'uploadCommunication' })
  // What the server refuses once it refuses again.
  if (reason === 'refused') toast('通话记录上传失败')
  else storage.set('callRecords', waiting().map(each => isSame(each, filed) ? { ...each, isUnsure: true } : each))
  return reason === 'refused'
}

/** Whether a call that went out without an answer has arrived; null while nobody can tell. */
async function isFiled({ cdpn, startTime, owningUser }: CallRecord): Promise<boolean | null> {
  const { success, data } = await advQuery({
    entity: 'CallRecord',
    fields: 'callRecordId',
    group: { type: 'AND', filters: [equals('cdpn', cdpn), equals('startTime', startTime), equals('owningUser', owningUser)] },
    page: 1,
  })
  return success ? !!data?.data?.length : null
}

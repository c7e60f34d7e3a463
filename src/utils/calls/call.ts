import { ref } from 'vue'
import type { Named } from '../choosePeople.ts'
import { setupTime } from '../dates.ts'
import { requestPermissions } from '../permissions/index.ts'
import { numbersIn } from './numbers.ts'
import { newestRecording, recordingFolder, stampAt } from './recordings.ts'
import { traceCall } from './trace.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import { actionSheet, currentPage, dial, emitEvent, type GlobalEvents, type Page, type PhoneFile, thePhone, toast } from '@/platform/index.ts'

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    /** After a call that was dialled here, once its recording was looked for. */
    callEnded: Call
  }
}

/** A call that was dialled here. Not every phone says when it ends. */
export interface Call {
  readonly id: number
  readonly number: string
  readonly customer?: Named
  readonly page: Page
  /** Its number in the trace. */
  readonly index: number | string
  /** In milliseconds, as is the end. */
  start: number
  end?: number
  recording?: PhoneFile
}

export const newCall = (number: string, { customer, index = 0 }: Partial<Pick<Call, 'customer' | 'index'>> = {}): Call =>
  ({ id: Date.now(), number, customer, index, page: currentPage.value!, start: Date.now() })

export type PhoneState = GlobalEvents['callState']

export const phoneState = ref<PhoneState>('idle')

interface Expected {
  call: Call
  older: Promise<readonly PhoneFile[] | null>
  isRunning: boolean
  begin?: () => void
  end: () => void
}

let expected: Expected | undefined

/** Call centres take their time to put a call through. Later than this, the user is calling somebody else. */
const patience = 30_000

/** Of two calls at a time, nobody could say which one the phone reports. */
export function mayDial(): boolean {
  if (phoneState.value !== 'idle') toast('正在通话中')
  return phoneState.value === 'idle'
}

export const expectCall = (call: Call, begin?: () => void) => new Promise<void>(end => {
  expected = { call, older: listRecordings(), isRunning: false, begin, end }
})

export function dropCall(call: Call) {
  if (expected?.call === call) expected = undefined
}

/** The phone's own question may keep it from being dialled. `ended` settles when the phone reports the end of this very call. */
export async function placeCall(call: Call, begin?: () => void): Promise<{ ended: Promise<void> } | null> {
  // Not everybody sees all digits of a customer's number.
  if (/[*/]/.test(call.number)) return tell('号码没有完整显示，不能拨打')
  if (!mayDial() || await requestPermissions('CALL_PHONE') !== 1) return null
  call.start = Date.now()
  const ended = expectCall(call, begin)
  dial(call.number)
  return { ended }
}

/** Which number the user wants to call, where a field has several. Null when there is none, or they thought better of it. */
export async function chooseNumber(text: string): Promise<string | null> {
  const numbers = numbersIn(text)
  if (!numbers.length) return tell('手机号码不能为空')
  const chosen = numbers.length > 1 ? await actionSheet(numbers) : 0
  return chosen === null ? null : numbers[chosen]!
}

export async function callFrom(text: string) {
  const number = await chooseNumber(text)
  if (number !== null) await placeCall(newCall(number))
}

/** Only the expected call is followed: one that comes in, or was dialled on the phone itself, is private. */
export function followPhone(state: PhoneState) {
  phoneState.value = state
  const known = expected
  if (state === 'offHook') traceCall(known?.call.index ?? 0, '3.电话监听开始')
  if (!known) return
  if (known.isRunning) {
    if (state === 'idle') void endCall(known)
  } else if (state === 'offHook' && Date.now() - known.call.start < patience) {
    known.isRunning = true
    known.begin?.()
  } else {
    expected = undefined
  }
}

async function endCall({ call, older, end }: Expected) {
  expected = undefined
  call.end = Date.now()
  traceCall(call.index, '4.电话监听结束')
  call.recording = await findRecording(call, await older ?? [])
  end()
  emitEvent('callEnded', call)
}

const folder = () => recordingFolder(thePhone()?.brand ?? '', storage.get('isSelectCall'))

const listRecordings = async () => await thePhone()?.listFolder(folder()).catch(() => null) ?? null

async function findRecording({ index, start }: Call, older: readonly PhoneFile[]): Promise<PhoneFile | undefined> {
  const { brand = '' } = thePhone() ?? {}
  traceCall(index, `4.开始查找录音${folder()},系统:${brand}`)
  const files = await listRecordings()
  if (!files) {
    traceCall(index, '5.访问指定目录失败，请前往设置切换系统')
    return
  }
  const newest = newestRecording(files.filter(({ name }) => !older.some(file => file.name === name)), brand)
  traceCall(index, '5.录音文件查找结束')
  const isOfCall = folder() && storage.get('soundRecordingStatus') === 1 && newest && newest.stamp >= stampAt(setupTime(start), brand)
  return isOfCall ? newest.file : undefined
}

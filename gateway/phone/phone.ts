/*
 * Keeps the state of a simulated phone in refs and answers the client's device calls from it. A
 * call starts in dial or ring, pickUp gives an incoming one its start, and hangUp turns it into a
 * log entry and perhaps a recording, with events telling the client of each state. Permission
 * requests wait on a question until it is answered, and the call centre reaches dial by watching
 * the page's own network requests.
 */
import { reactive, ref, shallowRef, watch } from 'vue'
import { emitEvent, fileAddress, type PermissionAnswer, type Phone, type PhoneCall, type PhoneFile, type PushMessage } from '@/platform/index.ts'
import { setupTime } from '@/utils/dates.ts'

// What the panel and the client see of one and the same phone.

export type PermissionSetting = PermissionAnswer | 'ask'

export const permissions = reactive<Record<string, PermissionSetting>>({
  CAMERA: 'granted',
  WRITE_EXTERNAL_STORAGE: 'granted',
  ACCESS_FINE_LOCATION: 'granted',
  CALL_PHONE: 'granted',
  READ_CALL_LOG: 'granted',
})

export interface PermissionQuestion {
  permission: string
  answer: (answer: PermissionAnswer) => void
}

export const question = shallowRef<PermissionQuestion | null>(null)
export const settingsOpen = ref(false)

/** The phone records every call. */
export const recordsCalls = ref(true)

export interface RunningCall {
  number: string
  name: string
  isIncoming: boolean
  /** When it was answered; a dialled call counts from the start. */
  start?: number
}

export const call = ref<RunningCall | null>(null)

/** What the phone shows of a push message, until it is tapped. */
export const message = shallowRef<PushMessage | null>(null)

export function receiveMessage() {
  message.value = { title: '审批提醒', content: '林晓雯提交的拜访费用等待您审批' }
  emitEvent('pushReceive', message.value)
}

export function openMessage() {
  const opened = message.value!
  message.value = null
  emitEvent('pushClick', opened)
}

const contacts: Record<string, string> = { 13900001001: '周敏', 13900001002: '吴海涛', 13900001003: '郑佳怡' }
const minutes = 60_000

const calls: PhoneCall[] = Object.entries(contacts).map(([number, name], index) => ({
  name,
  number,
  start: Date.now() - (index + 1) * 95 * minutes,
  seconds: [184, 0, 47][index]!,
  type: (['outgoing', 'missed', 'incoming'] as const)[index]!,
}))

const recordings: PhoneFile[] = []

export const hasSim = ref(true)

export const phone: Phone = {
  brand: 'XIAOMI',
  lineNumber: '+8613800000001',
  get hasSim() { return hasSim.value },
  async askPermissions(names) {
    const answers: PermissionAnswer[] = []
    // One at a time, since there is a single question to show; the answers keep the order of the
    // names.
    for (const name of names) answers.push(await askPermission(name.replace('android.permission.', '')))
    return answers
  },
  openAppSettings: () => void (settingsOpen.value = true),
  dial(number) {
    call.value = { number, name: contacts[number] ?? '', isIncoming: false, start: Date.now() }
    emitEvent('callState', 'offHook')
  },
  readCallLog: async () => calls,
  recordSetting: {
    CheckRecordStatus: async () => recordsCalls.value,
    ShowRecordSettingDialog() {
      // Set before the watch begins, so that opening the settings does not resolve the promise;
      // the next change, their closing, does.
      settingsOpen.value = true
      return new Promise(resolve => watch(settingsOpen, () => resolve(), { once: true }))
    },
  },
  async listFolder(folder) {
    if (!folder.endsWith('call_rec/')) throw new Error(`No folder ${folder}`)
    return [...recordings]
  },
}

async function askPermission(permission: string): Promise<PermissionAnswer> {
  // A permission that is not listed counts as granted, without a question.
  const setting = permissions[permission] ?? 'granted'
  if (setting !== 'ask') return setting
  const answer = await new Promise<PermissionAnswer>(resolve => { question.value = { permission, answer: resolve } })
  question.value = null
  // Refused once, the phone asks again next time.
  permissions[permission] = answer === 'refused' ? 'ask' : answer
  return answer
}

/** The call centre of the company connects this phone with whom it was asked for. */
export function connectCallCentre() {
  // Resource entries appear once a request has finished, so the send is already answered when
  // connect asks whom to dial.
  const follow = new PerformanceObserver(list => {
    for (const { name } of list.getEntries()) {
      const { pathname, searchParams } = new URL(name)
      if (pathname === '/gw/callCenter/call/send') void connect(searchParams.get('loginToken') ?? '')
    }
  })
  follow.observe({ type: 'resource' })
}

async function connect(loginToken: string) {
  const reply = await fetch(`/sample/connected?${new URLSearchParams({ loginToken })}`)
  const { data } = await reply.json() as { data: string | null }
  if (data) phone.dial(data)
}

export function ring(number = Object.keys(contacts)[0]!) {
  call.value = { number, name: contacts[number] ?? '', isIncoming: true }
  emitEvent('callState', 'ringing')
}

export function pickUp() {
  if (call.value) call.value.start = Date.now()
  emitEvent('callState', 'offHook')
}

export function hangUp() {
  if (!call.value) return
  const { number, name, isIncoming, start } = call.value
  // A call that was never answered has no start: it lasts 0 seconds and is logged as rejected at
  // the time of hanging up. One answered 90.4 seconds ago gets 90.
  const seconds = start ? Math.round((Date.now() - start) / 1000) : 0
  const type = !isIncoming ? 'outgoing' : start ? 'incoming' : 'rejected'
  calls.unshift({ name, number, start: start ?? Date.now(), seconds, type })
  if (start && recordsCalls.value) record(`${name || number}(${number})_${setupTime().replace(/\D/g, '')}.wav`, seconds)
  call.value = null
  // Comes last, so that a client that reads the log or the recordings on this event finds the
  // finished call there.
  emitEvent('callState', 'idle')
}

const record = (name: string, seconds: number) => recordings.unshift({ name, path: fileAddress(silence(seconds), name) })

/** A playable recording: one channel, 8000 samples a second of one byte each. */
function silence(seconds: number): Blob {
  // At least one second, so a call that rounds to 0 still gets sound data. For 3 seconds, size is
  // 24000 and the length at byte 4 is 24036, which is all that follows the first 8 bytes.
  const size = Math.max(seconds, 1) * 8000
  const header = new DataView(new ArrayBuffer(44))
  const write = (at: number, text: string) => Array.from(text, (letter, index) => header.setUint8(at + index, letter.charCodeAt(0)))
  write(0, 'RIFF')
  header.setUint32(4, 36 + size, true)
  write(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  // Two 16-bit fields in one write: in little-endian order 0x10001 gives format 1, plain PCM, and
  // then 1 channel. 0x80001 below likewise gives 1 byte per frame and 8 bits per sample.
  header.setUint32(20, 0x10001, true)
  header.setUint32(24, 8000, true)
  header.setUint32(28, 8000, true)
  header.setUint32(32, 0x80001, true)
  write(36, 'data')
  header.setUint32(40, size, true)
  // Samples of 8 bits are unsigned, so silence is their middle, 128, not 0.
  return new Blob([header, new Uint8Array(size).fill(128)], { type: 'audio/wav' })
}

/** What only an app on a phone can do. The app that carries the client hands over its own; in a browser there is none. */
export interface Phone {
  /** In capitals, as "XIAOMI". */
  brand: string
  /** Empty when the phone does not know its own number. */
  lineNumber: string
  /** Without a SIM card, it neither makes nor gets calls. */
  hasSim: boolean
  /** Asks the user for each permission that is still open; answers in the same order. */
  askPermissions(names: readonly string[]): Promise<PermissionAnswer[]>
  openAppSettings(): void
  dial(number: string): void
  /** Newest first. */
  readCallLog(): Promise<PhoneCall[]>
  recordSetting?: RecordSetting
  /** Rejects when there is no such folder. A path that does not start with "/" starts at the client's own resources. */
  listFolder(folder: string): Promise<PhoneFile[]>
}

/** The phone's own setting that every call is recorded; where it lies depends on the phone's maker. */
export interface RecordSetting {
  CheckRecordStatus(maker: MakerCode): Promise<boolean>
  /** Leads the user to the setting, and resolves when they come back. */
  ShowRecordSettingDialog(maker: MakerCode): Promise<void>
}

/** 1 for HUAWEI and CMDC, 2 for OPPO, 0 for all others. */
export type MakerCode = 0 | 1 | 2

export type PermissionAnswer = 'granted' | 'refused' | 'refusedForEver'

export interface PhoneCall {
  name: string
  number: string
  /** Milliseconds. */
  start: number
  seconds: number
  type: 'incoming' | 'outgoing' | 'missed' | 'rejected'
}

export interface PhoneFile {
  name: string
  /** An address that can be read while the client runs. */
  path: string
}

declare module './events.ts' {
  interface GlobalEvents {
    /** The phone itself rings, is in a call (also while one is being placed), or rests. */
    callState: 'idle' | 'ringing' | 'offHook'
  }
}

let connected: Phone | undefined

export const connectPhone = (phone: Phone) => void (connected = phone)

export const thePhone = () => connected

/** Browsers do not tell. */
export const hasSim = () => connected?.hasSim ?? true

let dialledAt = -Infinity

/** Browsers announce a call as if the client were left: nobody has to be asked then. */
export const isDialling = () => performance.now() < dialledAt + 500

export function dial(number: string) {
  if (connected) return connected.dial(number)
  dialledAt = performance.now()
  location.href = `tel:${number.replace(/[^\d+*#]/g, '')}`
}

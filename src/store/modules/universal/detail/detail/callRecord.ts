import { signedInUser } from '@/core/session.ts'
import { thePhone } from '@/platform/index.ts'
import type { Call } from '@/utils/calls/call.ts'
import { setupTime } from '@/utils/dates.ts'

/** A finished call, as the server keeps it. */
export interface CallRecord {
  type: string
  cpn: string
  cdpn: string
  accountId?: string
  routeType: string
  createdOn: string
  /** "1" when somebody answered */
  state: '0' | '1'
  duration: string
  durationSecond: string | number
  /** Where the recording is stored. */
  recording: string
  startTime: string
  endTime: string
  owningUser: string
}

export interface RecordedLength {
  /** The user records calls. */
  isOn: boolean
  /** Of the recording; 0 without one. */
  seconds: number
  /** Where it is stored; empty when it is not. */
  path: string
}

/** Phones do not say whether somebody answered: a recording proves it, else the time that the call took. */
const longestUnanswered = { recorded: 25_000, unrecorded: 15_000 }

type Facts = Pick<Call, 'number' | 'customer' | 'start' | 'end'>

export function callRecordOf({ number, customer, start, end = start }: Facts, { isOn, seconds, path }: RecordedLength): CallRecord {
  const isAnswered = isOn && path ? true : end - start > longestUnanswered[isOn ? 'recorded' : 'unrecorded']
  const user = signedInUser()
  return {
    type: '1',
    cpn: thePhone()?.lineNumber.replace(/^\+?86/, '') || user?.mobilePhone || ' ',
    cdpn: number,
    ...customer && { accountId: customer.id },
    routeType: '0',
    createdOn: setupTime(),
    state: isAnswered ? '1' : '0',
    duration: path && isAnswered ? clock(seconds || (end - start) / 1000) : '00:00:00',
    durationSecond: path ? String(Math.trunc(seconds)) : 0,
    recording: path,
    startTime: setupTime(isOn && isAnswered && seconds ? end - seconds * 1000 : start),
    endTime: setupTime(end),
    owningUser: user?.userId ?? '',
  }
}

function clock(length: number): string {
  const seconds = Math.round(length)
  return [seconds / 3600, seconds / 60 % 60, seconds % 60].map(part => String(Math.trunc(part)).padStart(2, '0')).join(':')
}

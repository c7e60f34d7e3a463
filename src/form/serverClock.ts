import { onSessionReset } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { setupTime } from '@/utils/dates.ts'

/**
 * How far the server's times are ahead of this phone's, its time zone included. An entry was made at some moment between its
 * sending and its answer: that leaves a span, which each further entry narrows.
 */
interface ClockSpan {
  least: number
  most: number
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    serverClock: ClockSpan
  }
}

/** How far the phone's clock was ahead of `performance.now()`, which nobody can set, when it learnt the server's. */
let learntAhead: number | undefined
const ahead = () => Date.now() - performance.now()
const startedAhead = ahead()
onSessionReset(() => {
  learntAhead = undefined
  storage.remove('serverClock')
})

export const hasClock = () => !!storage.get('serverClock')

/** Nobody has set the phone's clock since it learnt the server's. After a sleep of the phone, this may be false all the same. */
export const knowsClock = () => hasClock() && learntAhead !== undefined && Math.abs(ahead() - learntAhead) < 100

/** How far somebody has set it since then, or since the client started; or how long the phone slept, which looks the same. */
export const clockSetBy = () => ahead() - (learntAhead ?? startedAhead)

const minute = 60_000
/** As far as two time zones can be apart. */
const widest = 26 * 60 * minute

/** The server's texts name no time zone. They are read and written as UTC, so that differences are right. */
function read(text: string): { from: number; length: number } | undefined {
  const [year, month, day, hours, minutes = 0, seconds] = text.split(/\D+/).map(Number)
  if (hours === undefined) return undefined
  return { from: Date.UTC(year!, month! - 1, day, hours, minutes, seconds ?? 0), length: seconds === undefined ? minute : 1000 }
}

const write = (moment: number) => new Date(moment).toISOString().slice(0, 19).replace('T', ' ')

/** `createdOn` is what the server says of an entry that was sent and answered at these moments of the phone. */
export function learnClock(createdOn: string, sentAt: number, answeredAt: number) {
  const made = read(createdOn)
  if (!made) return
  const span = { least: made.from - answeredAt, most: made.from + made.length - sentAt }
  // A wide span is worth little: the next entry is to narrow it.
  if (span.most - span.least < minute) learntAhead = ahead()
  const known = storage.get('serverClock') ?? span
  const both = { least: Math.max(known.least, span.least), most: Math.min(known.most, span.most) }
  // Somebody has set one of the clocks since.
  storage.set('serverClock', both.least <= both.most ? both : span)
}

/** The earliest time that the server's clock may have shown at that moment of the phone. */
const firstAt = (moment: number) => moment + (storage.get('serverClock')?.least ?? -widest)

export const serverTime = (moment: number): string => write(firstAt(moment))

/** The server's time, or the phone's own as long as that is all there is. */
export const presentTime = () => hasClock() ? serverTime(Date.now()) : setupTime()

export function isMadeSince(createdOn: string, moment: number): boolean {
  const made = read(createdOn)
  return !made || made.from + made.length > firstAt(moment)
}

/** False also where nobody can tell. */
export function isMadeBy(createdOn: string, moment: number): boolean {
  const [clock, made] = [storage.get('serverClock'), read(createdOn)]
  return !!clock && !!made && made.from - clock.most <= moment
}

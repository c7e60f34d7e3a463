import { onSessionReset } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { setupTime } from '@/utils/dates.ts'

/**
 * How far the server's times are ahead of this phone's, its time zone included. Nobody knows when within its request an
 * entry was made: that leaves a span, which each further entry narrows.
 */
interface ClockSpan {
  least: number
  most: number
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Learnt from the last entries that this phone made. */
    serverClock: ClockSpan
  }
}

/** How far the phone's clock was ahead of the one that nobody sets, when it learnt the server's; absent since a new start. */
let learntAhead: number | undefined
const ahead = () => Date.now() - performance.now()
onSessionReset(() => {
  learntAhead = undefined
  storage.remove('serverClock')
})

/** The phone has learnt the server's clock, now or before it was started anew. */
export const hasClock = () => !!storage.get('serverClock')

/** Nobody has set the phone's clock since then. One that slept cannot tell. */
export const knowsClock = () => hasClock() && learntAhead !== undefined && Math.abs(ahead() - learntAhead) < 100

const minute = 60_000
/** As far as two time zones can be apart. */
const widest = 26 * 60 * minute

/** The server's texts name no zone: all of them are read, and written, as if they were of the same. */
function read(text: string): { from: number; length: number } | undefined {
  const [year, month, day, hours, minutes = 0, seconds] = text.split(/\D+/).map(Number)
  if (hours === undefined) return undefined
  return { from: Date.UTC(year!, month! - 1, day, hours, minutes, seconds ?? 0), length: seconds === undefined ? minute : 1000 }
}

const write = (moment: number) => new Date(moment).toISOString().slice(0, 19).replace('T', ' ')

/** An entry that this phone has just made, between these two moments of its own. */
export function learnClock(createdOn: string, sentAt: number, answeredAt: number) {
  const made = read(createdOn)
  if (!made) return
  const span = { least: made.from - answeredAt, most: made.from + made.length - sentAt }
  // After a wide one, the next entry tells more.
  if (span.most - span.least < minute) learntAhead = ahead()
  const known = storage.get('serverClock') ?? span
  const both = { least: Math.max(known.least, span.least), most: Math.min(known.most, span.most) }
  // Somebody has set one of the clocks since.
  storage.set('serverClock', both.least <= both.most ? both : span)
}

/** The first moment that the server may have called so while the phone's clock showed `moment`. */
const firstAt = (moment: number) => moment + (storage.get('serverClock')?.least ?? -widest)

export const serverTime = (moment: number): string => write(firstAt(moment))

/** What time it is at the server. Where nobody told this phone, its own has to do. */
export const presentTime = () => hasClock() ? serverTime(Date.now()) : setupTime()

/** Whether the server may have stored something at that moment of the phone, or later. */
export function isMadeSince(createdOn: string, moment: number): boolean {
  const made = read(createdOn)
  return !made || made.from + made.length > firstAt(moment)
}

/** Whether the server stored something by that moment of the phone; false also where nobody can tell. */
export function isMadeBy(createdOn: string, moment: number): boolean {
  const [clock, made] = [storage.get('serverClock'), read(createdOn)]
  return !!clock && !!made && made.from - clock.most <= moment
}

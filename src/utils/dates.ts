import { momentText, twoDigits } from '@/core/moment.ts'
import type { DatePrecision } from '@/platform/index.ts'

type Moment = number | Date

/** The length of a date's text by its precision, in the order in which kinds and the `length` of date fields count (1 to 6). */
const textLengths: Record<DatePrecision, number> = { year: 4, month: 7, day: 10, hour: 13, minute: 16, second: 19 }
const precisions = Object.keys(textLengths) as DatePrecision[]

/** The precision that a date field's `length` stands for; without one, minutes. */
export const getDateName = (length?: number | string | null): DatePrecision => precisions[Number(length) - 1] ?? 'minute'

/** The text of a moment: kind 1 gives its year, 3 its day, 5 "YYYY-MM-DD HH:mm", 6 that with seconds. */
export const timeFormat = (time: Moment, kind?: number | string | null) =>
  momentText(new Date(time)).slice(0, textLengths[getDateName(kind)])

/** A date as people and other programs write it, as the server takes it; undefined when the text is none. */
export function readDate(text: string, kind: number | string | null = 6): string | undefined {
  const [, year, ...rest] = /^\s*(\d{4})(?:\D+(\d{1,2}))?(?:\D+(\d{1,2}))?(?:\D+(\d{1,2}))?(?:\D+(\d{1,2}))?(?:\D+(\d{1,2}))?(?:\D.*)?$/
    .exec(text.normalize('NFKC')) ?? []
  const parts = rest.filter(part => part !== undefined).map(Number)
  const limits = [12, mGetDate(year!, parts[0] ?? 1), 23, 59, 59]
  if (!year || parts.some((part, index) => part > limits[index]! || index < 2 && !part)) return undefined
  return parts.reduce((date, part, index) => date + '-- ::'[index] + twoDigits(part), year).slice(0, textLengths[getDateName(kind)])
}

/** Date and time, as the server takes them. */
export const setupTime = (time: Moment = Date.now()) => momentText(new Date(time))

/** The moment of a picked time, as the server takes those that it keeps to the minute. */
export const momentOf = (time: string) => time && String(new Date(time.replaceAll('-', '/')).getTime())

/** The present moment: 2 "HH:mm", 3 the clock with seconds, 7 date and time. */
export function timeFormats(kind: 2 | 3 | 7 | '2' | '3' | '7'): string {
  const now = setupTime()
  if (Number(kind) === 2) return now.slice(11, 16)
  return Number(kind) === 3 ? now.slice(11) : now
}

export const formatDate = (date: Moment) => timeFormat(date, 3)
export const formatDates = formatDate

const monthText = (date: Date) => momentText(date).slice(0, 7)
const dayText = (date: Date) => momentText(date).slice(0, 10)

/** The first and the last day of the day, week or month that lies so many of them from that of a date. Weeks start on Monday. */
export function daysOf(length: 'day' | 'week' | 'month', distance = 0, date = new Date()): [first: string, last: string] {
  const dayAt = (months: number, day: number) => dayText(new Date(date.getFullYear(), date.getMonth() + months, day))
  // Day 0 of a month is the last one of the month before.
  if (length === 'month') return [dayAt(distance, 1), dayAt(distance + 1, 0)]
  if (length === 'day') return [dayAt(0, date.getDate() + distance), dayAt(0, date.getDate() + distance)]
  const monday = date.getDate() - (date.getDay() + 6) % 7 + 7 * distance
  return [dayAt(0, monday), dayAt(0, monday + 6)]
}

/** The date so many days ago; a negative number looks ahead. */
export const getTime = (days: number) => daysOf('day', -days)[0]
export const getTime1 = getTime

export const getWeekStartDates = (weeks = 0) => daysOf('week', weeks)
export const getWeekStartDate = () => daysOf('week')[0]
export const getWeekEndDate = () => daysOf('week')[1]

export const getMonthStartDate = () => daysOf('month')[0]
export const getMonthEndDate = () => daysOf('month')[1]
export const getLastMonthStartDate = () => daysOf('month', -1)[0]
export const getLastMonthEndDate = () => daysOf('month', -1)[1]

/** The first and the last day of the present quarter. */
export function getSeasonDates(): [string, string] {
  const passed = new Date().getMonth() % 3
  return [daysOf('month', -passed)[0], daysOf('month', 2 - passed)[1]]
}

/** The month ("YYYY-MM") that lies so many months from the given one. */
export function addMonth1(months: number, from: string): string {
  const [year, month] = from.split('-').map(Number)
  return monthText(new Date(year!, month! - 1 + months))
}

export const addMonth = (months: number) => addMonth1(months, monthText(new Date()))

/** The number of days of a month. */
export const mGetDate = (year: number | string, month: number | string) => new Date(Number(year), Number(month), 0).getDate()

/** Minutes since midnight of a time of day, "09:30". */
export function ChangeStrToMinutes(time: string): number {
  const [hours, minutes] = time.split(':').map(Number)
  return hours! * 60 + (minutes ?? 0)
}

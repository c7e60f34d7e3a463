/*
 * Provides the functions that formulas call, for arguments of any type. Numbers and texts are
 * first brought into shape by two small converters; dates are read from text into local time,
 * reckoned with, and written back as text. Nothing is kept between calls. Adding to a missing date
 * or counting from one gives an empty text, whereas the functions that pick a part of a date fall
 * back to the start of 1970.
 */
import { setupTime, timeFormat } from '@/utils/dates.ts'
import { rounded } from '@/utils/tools/numbers.ts'

/**
 * What cannot be read as a number counts as 0, so add('abc', 2) is 2.
 */
const number = (value: unknown): number => Number(value) || 0
const text = (value: unknown): string => String(value ?? '')

/** Texts of days and moments mean the user's own time. */
function date(value: unknown): Date {
  // Takes the groups of digits in their order, whatever stands between them. Building the date
  // from parts matters: new Date('2026-01-31') would mean midnight in UTC, which is another day in
  // some time zones.
  const [year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0] = text(value).match(/\d+/g)?.map(Number) ?? []
  return new Date(year, month - 1, day, hour, minute, second)
}

/** Nothing lies a week after no date. */
const given = (...dates: unknown[]) => dates.every(value => text(value) !== '')

const dayText = (value: unknown) => timeFormat(date(value), 3)

type Unit = 'year' | 'month' | 'day' | 'hour' | 'minute' | 'second'

/**
 * The count says how many of the basic unit make one step: dateadd multiplies by it, so 2 quarters
 * move 6 months, and datediff divides by it.
 */
const units: Record<string, [unit: Unit, count: number]> = {
  yyyy: ['year', 1], year: ['year', 1], y: ['year', 1],
  q: ['month', 3], quarter: ['month', 3],
  m: ['month', 1], month: ['month', 1],
  ww: ['day', 7], w: ['day', 7], week: ['day', 7],
  d: ['day', 1], day: ['day', 1],
  h: ['hour', 1], hour: ['hour', 1],
  n: ['minute', 1], minute: ['minute', 1],
  s: ['second', 1], second: ['second', 1],
}
/**
 * In milliseconds. Months and years are absent because their length varies; both functions deal
 * with them before they look here.
 */
const lengths = { day: 86_400_000, hour: 3_600_000, minute: 60_000, second: 1000 }

/**
 * Upper and lower case are alike, so 'M' is a month too; minutes are 'n'. An unknown name counts
 * as days.
 */
const unitOf = (name: unknown) => units[text(name).toLowerCase()] ?? units.d!

/** A day stays a day, unless hours are added to it. The last of a month has no counterpart in a shorter one, but its last day. */
function dateadd(unitName: unknown, amount: unknown, from: unknown): string {
  if (!given(from)) return ''
  const [unit, count] = unitOf(unitName)
  const [start, steps] = [date(from), number(amount) * count]
  const moved = new Date(start)
  if (unit === 'year' || unit === 'month') {
    moved.setMonth(start.getMonth() + (unit === 'year' ? 12 * steps : steps))
    // January 31 plus a month becomes February 31, which Date turns into March 3 in 2026. The day
    // has changed from 31 to 3, so day 0 of March leads back to February 28.
    if (moved.getDate() !== start.getDate()) moved.setDate(0)
  } else if (unit === 'day') moved.setDate(start.getDate() + steps)
  else moved.setTime(start.getTime() + steps * lengths[unit])
  // A plain day such as 2026-01-31 has 10 characters; a longer text carries a time, which is kept.
  return text(from).length > 10 || unit in lengths && unit !== 'day' ? setupTime(moved) : timeFormat(moved, 3)
}

/** How many borders of that unit lie between two moments. */
function datediff(unitName: unknown, from: unknown, to: unknown): number | '' {
  if (!given(from, to)) return ''
  const [unit, count] = unitOf(unitName)
  const [start, end] = [date(from), date(to)]
  const years = end.getFullYear() - start.getFullYear()
  if (unit === 'year') return years
  // Days of the month play no part: from 2025-11-30 to 2026-02-01 it is 12 + 1 - 10 = 3.
  if (unit === 'month') return Math.trunc((12 * years + end.getMonth() - start.getMonth()) / count)
  // Both ends are cut to midnight first. Rounding makes up for the change to summer time, when a
  // day has 23 hours and would otherwise count as 0.
  if (unit === 'day') return Math.trunc(Math.round((date(dayText(to)).getTime() - date(dayText(from)).getTime()) / lengths.day) / count)
  return Math.trunc((end.getTime() - start.getTime()) / lengths[unit])
}

function weeknum(value: unknown): number {
  const first = new Date(date(value).getFullYear(), 0, 1)
  // The weekday of January 1 fills up the first week. For 2026-01-04 that is 3 days plus 4 for a
  // Thursday, 7 / 7 + 1 = 2.
  return Math.floor((number(datediff('d', timeFormat(first, 3), value)) + first.getDay()) / 7) + 1
}

/** What formulas and methods may call by name; each does what spreadsheets do under that name. */
export const formulaFunctions = {
  // Both answers are worked out before the choice, as they are plain arguments.
  iif: (condition: unknown, yes: unknown, no: unknown) => condition ? yes : no,
  // Counts from 1; an index beyond the values gives undefined.
  choice: (index: unknown, ...values: unknown[]) => values[number(index) - 1],
  equal: (one: unknown, other: unknown) => text(one) === text(other),
  isempty: (value: unknown) => text(value) === '',

  add: (one: unknown, other: unknown) => number(one) + number(other),
  sub: (one: unknown, other: unknown) => number(one) - number(other),
  division: (one: unknown, other: unknown) => number(other) ? number(one) / number(other) : '',
  // Rounding down makes the result follow the divisor: -1 - 3 * -1 = 2, where % would give -1.
  mod: (one: unknown, other: unknown) => number(other) ? number(one) - number(other) * Math.floor(number(one) / number(other)) : '',
  round: (value: unknown, digits: unknown = 0) => rounded(number(value), number(digits)),
  min: (...values: unknown[]) => Math.min(...values.map(number)),
  max: (...values: unknown[]) => Math.max(...values.map(number)),
  cint: (value: unknown) => rounded(number(value), 0),
  cdbl: number,
  cstr: text,

  left: (value: unknown, length: unknown = 1) => text(value).slice(0, Math.max(0, number(length))),
  // Without the lower limit, 8 signs of 'abcdef' would slice from -2 and give only 'ef'.
  right: (value: unknown, length: unknown = 1) => text(value).slice(Math.max(0, text(value).length - number(length))),
  mid: (value: unknown, start: unknown, length: unknown) => text(value).slice(number(start) - 1, number(start) - 1 + number(length)),
  replace: (value: unknown, start: unknown, length: unknown, by: unknown) =>
    text(value).slice(0, number(start) - 1) + text(by) + text(value).slice(number(start) - 1 + number(length)),
  upper: (value: unknown) => text(value).toUpperCase(),
  lower: (value: unknown) => text(value).toLowerCase(),
  /** Full-width signs become those that a keyboard has. */
  csb: (value: unknown) => text(value).replace(/[\u3000\uff01-\uff5e]/g, sign =>
    sign === '\u3000' ? ' ' : String.fromCharCode(sign.charCodeAt(0) - 0xfee0)),

  now: () => setupTime(),
  today: () => timeFormat(Date.now(), 3),
  cdate: (value: unknown) => !given(value) ? '' : text(value).length > 10 ? setupTime(date(value)) : dayText(value),
  dateadd,
  datediff,
  year: (value: unknown) => date(value).getFullYear(),
  month: (value: unknown) => date(value).getMonth() + 1,
  day: (value: unknown) => date(value).getDate(),
  hour: (value: unknown) => date(value).getHours(),
  minute: (value: unknown) => date(value).getMinutes(),
  weekday: (value: unknown) => date(value).getDay() + 1,
  weeknum,

  ismobile: (value: unknown) => /^1[3-9]\d{9}$/.test(text(value)),
  istel: (value: unknown) => /^(0\d{2,3}-?)?\d{7,8}(-\d{1,6})?$/.test(text(value)),
  isimail: (value: unknown) => /^[\w.+-]+@[\w-]+(\.[\w-]+)+$/.test(text(value)),
  // Looks at the form alone: 15 digits, or 17 and then a digit or an X of either case.
  isidcard: (value: unknown) => /^\d{15}$|^\d{17}[\dX]$/i.test(text(value)),
}

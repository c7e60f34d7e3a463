/** A stored record: field names and stored values, which the protocol writes as texts. */
export type Values = Record<string, string>

const two = (number: number) => String(number).padStart(2, '0')

/** A date as it is stored, by the precision of its field. */
export function stored(date: Date, length = 6): string {
  const day = `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
  const time = `${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`
  return `${day} ${time}`.slice(0, [19, 4, 7, 10, 13, 16, 19][length])
}

/** The first and the last moment of a year, a month or a day. */
export const startOf = (date: string) => date + '0000-01-01 00:00:00'.slice(date.length)

export function endOf(date: string): string {
  const [year, month = 12, day] = date.split('-').map(Number)
  return stored(day ? new Date(year!, month - 1, day, 23, 59, 59) : new Date(year!, month, 0, 23, 59, 59))
}

/** The period that a placeholder stands for: its first day, and the first day after it. Weeks start on Monday. */
export function periodOf(placeholder: string): [from: string, to: string] | undefined {
  const now = new Date()
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()]
  const monday = day - (now.getDay() + 6) % 7
  const season = month - month % 3
  const days = (from: number, to: number) => [new Date(year, month, from), new Date(year, month, to)]
  const months = (from: number, to: number) => [new Date(year, from, 1), new Date(year, to, 1)]
  const periods: Record<string, Date[]> = {
    $TODAY$: days(day, day + 1),
    $YESTERDAY$: days(day - 1, day),
    $THIS_WEEK$: days(monday, monday + 7),
    $LAST_WEEK$: days(monday - 7, monday),
    $THIS_MONTH$: months(month, month + 1),
    $LAST_MONTH$: months(month - 1, month),
    $THIS_SEASON$: months(season, season + 3),
  }
  const [from, to] = periods[placeholder] ?? []
  return from && to && [stored(from, 3), stored(to, 3)]
}

export const twoDigits = (number: number) => String(number).padStart(2, '0')

/** The text of a moment as the server writes it, "YYYY-MM-DD HH:mm:ss". */
export function momentText(date: Date): string {
  const day = [date.getFullYear(), ...[date.getMonth() + 1, date.getDate()].map(twoDigits)].join('-')
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')}`
}

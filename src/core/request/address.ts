import { wholeLetters } from '../wholeLetters.ts'

/** Writes values into an address, each escaped once; absent ones are left out. */
export function writeQuery(...groups: (object | undefined)[]): string {
  const pairs = Object.entries(Object.assign({}, ...groups) as Record<string, unknown>)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(wholeLetters(textOf(value)))}`)
  return pairs.length ? `?${pairs.join('&')}` : ''
}

function textOf(value: unknown): string {
  const isRecord = (each: unknown) => typeof each === 'object' && each !== null
  if (Array.isArray(value) && !value.some(isRecord)) return value.join(',')
  return isRecord(value) ? JSON.stringify(value) : String(value)
}

/** Whether an address lies on a server: that it begins with the server's name does not suffice. */
export const liesOn = (address: string, server: string) =>
  URL.canParse(address) && URL.canParse(server) && new URL(address).origin === new URL(server).origin

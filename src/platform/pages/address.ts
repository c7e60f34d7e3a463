/**
 * Turns a page's path and query into the hash part of an address and back. Missing values are
 * dropped and the rest become text, so a number or boolean comes back as a string.
 */
export type Query = Record<string, string>

export interface Target {
  path: string
  query?: Record<string, string | number | boolean | null | undefined>
}

export function textQuery(query: Target['query'] = {}): Query {
  const present = Object.entries(query).filter(([, value]) => value !== undefined && value !== null)
  return Object.fromEntries(present.map(([name, value]) => [name, String(value)]))
}

export function writeAddress(path: string, query: Query): string {
  const pairs = new URLSearchParams(query).toString()
  return `#/${path}${pairs && `?${pairs}`}`
}

export function readAddress(address: string): { path: string; query: Query } {
  // Only the first question mark divides: `form?a=1?2` gives `form` and `a=1?2`.
  const [path = '', pairs = ''] = address.replace(/^#/, '').split(/\?(.*)/s)
  return { path: path.replace(/^\/+/, ''), query: Object.fromEntries(new URLSearchParams(pairs)) }
}

/** Writes values into an address, each escaped once; absent ones are left out. */
export function writeQuery(...groups: (object | undefined)[]): string {
  const pairs = Object.entries(Object.assign({}, ...groups) as Record<string, unknown>)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(textOf(value))}`)
  return pairs.length ? `?${pairs.join('&')}` : ''
}

function textOf(value: unknown): string {
  const isRecord = (each: unknown) => typeof each === 'object' && each !== null
  if (Array.isArray(value) && !value.some(isRecord)) return value.join(',')
  return isRecord(value) ? JSON.stringify(value) : String(value)
}

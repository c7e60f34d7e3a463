let latest = 0

/** Four random characters, then the end of the time in milliseconds, which moves on for ids made at once. */
export function generateID(prefix = '') {
  latest = Math.max(latest + 1, Date.now())
  const random = (Math.random() * 1e7).toString(11).slice(0, 4)
  return `${prefix && `${prefix.toLowerCase()}-`}${random}${String(latest).slice(6)}`
}

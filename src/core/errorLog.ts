const query = /\?[\w.%-]+=[^\s'"<>)]*/g
const secret = /((?:loginToken|password|userpass|securityCode)["']?\s*[:=]\s*["']?)[^"'&,\s}]+/gi

/** Addresses carry tokens and passwords in their query; the log gets neither. */
export const redact = (text: string) => text.replace(query, '?…').replace(secret, '$1…')

export function logError(error: unknown, where = '') {
  const text = error instanceof Error ? error.stack ?? error.message : String(error)
  console.error(redact([where, text].filter(Boolean).join(': ')))
}

/** Developers read in the log what went wrong; users could make nothing of it. */
export function logUncaughtErrors() {
  addEventListener('error', event => {
    if (!event.error) return
    event.preventDefault()
    logError(event.error)
  })
  addEventListener('unhandledrejection', event => {
    event.preventDefault()
    logError(event.reason, 'Not awaited')
  })
}

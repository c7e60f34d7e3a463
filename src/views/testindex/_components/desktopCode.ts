/** The road by which every client signs in and changes data. */
const ownPath = /\/(gw|appLogin|worklogin)\/|InMobilePhone/i
/** The one place on it that takes no more than the answer of somebody who signs in at a desktop. */
const answerPath = /^\/gw\/qrCodeState\/update$/i
/** Servers differ in what they take these for. */
const unclear = /[%;]|\/\//

/**
 * Whoever prints a code chooses what the phone asks of its user's server, in the user's name. Null if that is anything but a
 * sign-in at a desktop.
 */
export function readDesktopCode(text: string): { path: string; uid: string } | null {
  const address = /@@qrCodeUrl=(.+)/s.exec(text)?.[1] ?? ''
  if (!/^https?:\/\//i.test(address) || !URL.canParse(address)) return null
  const { pathname, search } = new URL(address)
  const isSignIn = answerPath.test(pathname) || !ownPath.test(pathname) && !unclear.test(pathname)
  return isSignIn ? { path: pathname + search, uid: /qrCodeUid=(.*)/s.exec(address)?.[1] ?? '' } : null
}

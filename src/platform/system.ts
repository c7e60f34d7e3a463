import { messengerHost } from './messenger.ts'
import { messengerApp } from './messengerApp.ts'
import { thePhone } from './phone.ts'

/** What some phones lack; pages ask before they offer it. */
export type Ability = 'callRecording' | 'callLog' | 'camera' | 'scanner' | 'position' | 'share' | 'messenger' | 'cards' | 'payment'

const abilities: Record<Ability, () => boolean> = {
  callRecording: () => !!thePhone(),
  callLog: () => !!thePhone(),
  camera: () => !!navigator.mediaDevices,
  scanner: () => !!navigator.mediaDevices,
  position: () => 'geolocation' in navigator,
  share: () => 'share' in navigator,
  messenger: () => !!messengerHost(),
  cards: () => !!messengerApp(),
  payment: () => !!messengerApp(),
}

export const can = (ability: Ability) => abilities[ability]()

export const pause = (milliseconds: number) => new Promise<void>(resolve => setTimeout(resolve, milliseconds))

export const isOnline = () => navigator.onLine

export const systemName = (): 'android' | 'ios' | 'other' =>
  /android/i.test(navigator.userAgent) ? 'android' : /iphone|ipad/i.test(navigator.userAgent) ? 'ios' : 'other'

export function phoneModel(): string | undefined {
  const [, android, apple] = navigator.userAgent.match(/Android [\d.]+; ([^;)]{2,}?)(?: Build|;|\))|(iPhone|iPad)/) ?? []
  return android ?? apple
}

/** In a window of their own, or in the only one that a messenger gives. Only web addresses open. */
export function openOutside(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : null
  if (!url || !['http:', 'https:'].includes(url.protocol)) return false
  if (messengerHost()) location.assign(url)
  else open(url, '_blank', 'noopener')
  return true
}

/** False when the browser does not allow it. Whoever closes its sheet has had their choice. */
export const share = (card: ShareData) =>
  can('share') ? navigator.share(card).then(() => true, ({ name }: Error) => name === 'AbortError') : Promise.resolve(false)

/** False when the browser does not allow it. */
export const copyText = async (text: string) =>
  await navigator.clipboard?.writeText(text).then(() => true, () => false) || copySelected(text)

/** For addresses without HTTPS, where browsers offer no other way. */
function copySelected(text: string): boolean {
  const field = Object.assign(document.createElement('textarea'), { value: text })
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  return isCopied
}

export const vibrate = (milliseconds = 15) => void navigator.vibrate?.(milliseconds)

export function setAppBadge(count: number) {
  void (count ? navigator.setAppBadge?.(count) : navigator.clearAppBadge?.())?.catch(() => {})
}

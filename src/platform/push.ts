import { toast } from './toast.ts'

export interface PushMessage {
  title: string
  content: string
  payload?: unknown
}

declare module './events.ts' {
  interface GlobalEvents {
    /** The user tapped a message in the phone's list. */
    pushClick: PushMessage
    pushReceive: PushMessage
  }
}

/** Where push messages for this phone go. A browser has no such address, and takes a random one. */
export function createPushClient(): { clientid: string } {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  return { clientid: Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('') }
}

/** In the phone's own list of messages, or on the page where the phone does not allow that. */
export function notify({ title, content }: { title: string; content: string }) {
  const isAllowed = 'Notification' in window && Notification.permission === 'granted'
  if (isAllowed) new Notification(title, { body: content })
  else toast([title, content].filter(Boolean).join('\n'))
}

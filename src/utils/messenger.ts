/*
 * Passes position, file preview, sharing and map drawing on to the enterprise messenger around the
 * app. For the first three, a missing messenger and a rejected call both come back as a plain
 * value, so callers need no `catch`.
 */
import { type MapView, messengerHost } from '@/platform/index.ts'

// Inside an enterprise messenger, these are the messenger's own.

export interface MessengerPosition {
  /** False when there is no position, also outside a messenger. */
  state: boolean
  dwMap: { latitude: number; longitude: number; addres: string }
}

export async function getLocation(host = messengerHost()): Promise<MessengerPosition> {
  const position = await host?.getPosition().catch(() => undefined)
  const { latitude = 0, longitude = 0, address = '' } = position ?? {}
  // Without a position the coordinates are 0, which is also a real place: read `state` first.
  return { state: !!position, dwMap: { latitude, longitude, addres: address } }
}

export const filePreview = (host = messengerHost(), file: { url: string; size: number }) => settled(host?.previewFile(file))

export const shareWechatMessage = (
  host = messengerHost(), { title, desc, link, imgUrl }: { title: string; desc?: string; link: string; imgUrl?: string },
) => settled(host?.share({ title, description: desc, link, picture: imgUrl }))

/**
 * False stands for a missing messenger and for a rejection alike.
 */
const settled = async (action?: Promise<void>) => !!action && action.then(() => true, () => false)

export const showMap = (element: HTMLElement, view: MapView) => messengerHost()?.drawMap(element, view)

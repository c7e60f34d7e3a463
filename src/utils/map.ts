import { getLocation } from './messenger.ts'
import { requestPermissions } from './permissions/index.ts'
import { appConfig } from '@/core/appConfig.ts'
import { type Coordinates, locate, messengerHost, send, watchPlace } from '@/platform/index.ts'

/** In GCJ-02; without a position all three are empty texts. */
export interface Position {
  latitude: number | ''
  longitude: number | ''
  address: string
}

const nowhere: Position = { latitude: '', longitude: '', address: '' }

/** Where the user is. Never fails: at worst it returns the empty position. */
export async function mapsA(): Promise<Position> {
  return positionAt(await mayLocate() ? await locate() : null)
}

const mayLocate = async () => await requestPermissions('ACCESS_FINE_LOCATION') === 1

const positionAt = async (place: Coordinates | null): Promise<Position> =>
  place ? { ...place, address: await addressAt(place) } : nowhere

/** Inside an enterprise messenger, that tells the position. */
export async function presentPosition(): Promise<Position> {
  if (!messengerHost()) return mapsA()
  const { state, dwMap: { latitude, longitude, addres } } = await getLocation()
  return state ? { latitude, longitude, address: addres } : nowhere
}

/** Reports until the returned function is called. Messengers tell it only when they are asked: there, nothing is reported. */
export function followPosition(report: (position: Position) => void): () => void {
  let turn = 1
  let stop: (() => void) | undefined
  void start()
  return () => {
    turn = 0
    stop?.()
  }

  async function start() {
    if (messengerHost() || !await mayLocate() || !turn) return
    stop = watchPlace(async place => {
      const mine = ++turn
      const position = await positionAt(place)
      if (mine === turn) report(position)
    })
  }
}

async function addressAt({ latitude, longitude }: Coordinates): Promise<string> {
  return (await askPlaces<{ address?: string }>('address', { latitude: `${latitude}`, longitude: `${longitude}` }))?.address ?? ''
}

export interface PlaceSuggestion {
  title: string
  city?: string
  district?: string
  location: { lng: number; lat: number }
}

/** None when the service does not answer: an address can be typed without its help. */
export const suggestPlaces = async (keyword: string) => await askPlaces<PlaceSuggestion[]>('suggestions', { keyword }) ?? []

/** A picture of the streets around a point in GCJ-02, which it marks: three wide, four high, and so many metres across. */
export const mapPicture = ({ latitude, longitude }: Coordinates, width = 1500) =>
  placeAddress('map', { latitude: `${latitude}`, longitude: `${longitude}`, width: width.toFixed() })

function placeAddress(question: string, values: Record<string, string>): string {
  const { address, key } = appConfig.placeService
  return `${address}/${question}?${new URLSearchParams({ ...values, ...key && { key } })}`
}

async function askPlaces<Answer>(question: string, values: Record<string, string>): Promise<Answer | null> {
  const { status, data } = await send({ url: placeAddress(question, values), timeout: appConfig.timeouts.request })
  return status === 200 && (data as { data?: Answer } | undefined)?.data || null
}

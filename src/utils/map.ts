import { requestPermissions } from './permissions/index.ts'
import { appConfig } from '@/core/appConfig.ts'
import { type Coordinates, locate, send } from '@/platform/index.ts'

/** In GCJ-02; without a position all three are empty texts. */
export interface Position {
  latitude: number | ''
  longitude: number | ''
  address: string
}

/** Where the user is. Never fails: at worst it returns the empty position. */
export async function mapsA(): Promise<Position> {
  const isAllowed = await requestPermissions('ACCESS_FINE_LOCATION') === 1
  const place = isAllowed ? await locate() : null
  return place ? { ...place, address: await addressAt(place) } : { latitude: '', longitude: '', address: '' }
}

async function addressAt({ latitude, longitude }: Coordinates): Promise<string> {
  return (await askPlaces<{ address?: string }>('address', { latitude: `${latitude}`, longitude: `${longitude}` }))?.address ?? ''
}

/** A place that a text may mean, in GCJ-02. */
export interface PlaceSuggestion {
  title: string
  city?: string
  district?: string
  location: { lng: number; lat: number }
}

/** None when the service does not answer: an address can be typed without its help. */
export const suggestPlaces = async (keyword: string) => await askPlaces<PlaceSuggestion[]>('suggestions', { keyword }) ?? []

async function askPlaces<Answer>(question: string, values: Record<string, string>): Promise<Answer | null> {
  const { address, key } = appConfig.placeService
  const query = new URLSearchParams({ ...values, ...key && { key } })
  const { status, data } = await send({ url: `${address}/${question}?${query}`, timeout: appConfig.timeouts.request })
  return status === 200 && (data as { data?: Answer } | undefined)?.data || null
}

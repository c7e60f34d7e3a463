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
  const { address, key } = appConfig.placeService
  const query = new URLSearchParams({ latitude: `${latitude}`, longitude: `${longitude}`, ...key && { key } })
  const { status, data } = await send({ url: `${address}/address?${query}`, timeout: appConfig.timeouts.request })
  const reply = data as { data?: { address?: string } | null } | undefined
  return status === 200 && reply?.data?.address || ''
}

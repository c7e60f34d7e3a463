import { failure, type ResponseData } from '@/core/request/types.ts'
import { presentPlace } from '@/fields/location/presentPlace.ts'
import type { Coordinates } from '@/platform/index.ts'
import { newLayouts } from '@/record/entity/entities.ts'
import { cellsOf } from '@/record/entity/layoutCells.ts'
import { req_customersIn } from '@/services/customerGrid.ts'
import { onRecordChanged } from '@/utils/changes.ts'
import { bgps_gps, metresFrom, readPlace } from '@/utils/tools/places.ts'
import { useAnswer } from '@/utils/useAnswer.ts'

export interface NearbyCustomer {
  id: string
  name: string
  address: string
  /** Where it lies, in metres east and south of the user; absent for an address without coordinates. */
  from?: { east: number; south: number }
  metres: number
}

export interface Nearby {
  place: Coordinates
  customers: readonly NearbyCustomer[]
}

/** The customers around the user, as a page shows them. Another page may have found them already. */
export function useNearby(found?: Nearby) {
  const nearby = useAnswer(findNearby, load => found || load())
  nearby.answer = found
  onRecordChanged(changes => { if (changes.some(({ entity }) => entity === 'Account')) void nearby.load() })
  return nearby
}

/** The customers in the city where the user is, the nearest first. */
async function findNearby(): Promise<Nearby | ResponseData<Nearby>> {
  const [here, layout] = await Promise.all([presentPlace(), newLayouts.of('Account')])
  const city = cityIn(String(here?.g_value ?? ''))
  if (!city) return failure('refused', '无法确定您的位置，请检查网络和定位权限')
  if (!layout.success) return failure(layout.reason!, layout.msg)
  const field = layout.data.areas.flatMap(cellsOf).find(({ type }) => type === 'location')?.name
  if (!field) return failure('refused', '客户没有地址')
  const { success, data, reason, msg } = await req_customersIn(city, field)
  if (!success) return failure(reason!, msg)
  const place = pointOf(here!.lnglat)!
  const customers = data.data
    .map(({ id, accountName, [field]: stored }) => customerAt(place, id, String(accountName ?? ''), String(stored ?? '')))
    .filter(({ from, metres }) => !from || metres < farthest)
  return { place, customers: customers.sort((a, b) => a.metres - b.metres) }
}

/** Without "市", which many addresses leave out. */
const cityIn = (address: string) => /^(?:.+?(?:省|自治区))?(.+?)市/.exec(address)?.[1]

/** Streets are named after cities, too: what lies beyond is in another one. */
const farthest = 100_000

function customerAt(place: Coordinates, id: string, name: string, stored: string): NearbyCustomer {
  const { address, lnglat } = readPlace(stored)
  const point = pointOf(lnglat)
  if (!point) return { id, name, address, metres: Infinity }
  const from = metresFrom(place, point)
  return { id, name, address, from, metres: Math.hypot(from.east, from.south) }
}

/** Where the map has a stored place. */
function pointOf(lnglat = ''): Coordinates | undefined {
  const [lng, lat] = lnglat.split(',').map(Number)
  if (!lng || !lat) return
  const point = bgps_gps(lng, lat)
  return { longitude: point.lng, latitude: point.lat }
}

export const distanceText = (metres: number) => metres === Infinity ? ''
  : metres < 1000 ? `${Math.round(metres / 10) * 10}米` : `${(metres / 1000).toFixed(1)}公里`

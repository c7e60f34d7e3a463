import type { Coordinates } from '@/platform/index.ts'
import { layouts } from '@/record/entities.ts'
import { cardFields } from '@/record/list/layout.ts'
import { req_customersIn } from '@/services/customerGrid.ts'
import { mapsA } from '@/utils/map.ts'
import { bgps_gps } from '@/utils/tools/places.ts'

export interface NearbyCustomer {
  id: string
  name: string
  address: string
  /** Where it lies, in metres east and south of the user; absent for an address without coordinates. */
  from?: { east: number; south: number }
  metres: number
}

export interface Nearby {
  place?: Coordinates
  customers: readonly NearbyCustomer[]
  /** Why there are none. */
  failure?: string
}

/** The customers in the city where the user is, the nearest first. */
export async function findNearby(): Promise<Nearby> {
  const { latitude, longitude, address } = await mapsA()
  const city = /^(?:.+?省)?(.+?市)/.exec(address)?.[1]
  if (!city || latitude === '' || longitude === '') return { customers: [], failure: '无法获取您的位置' }
  const layout = await layouts.cards.of('Account')
  if (!layout.success) return { customers: [], failure: layout.msg }
  const field = cardFields(layout.data).find(({ type }) => type === 'location')?.name
  if (!field) return { customers: [], failure: '客户没有地址' }
  const { success, data, msg } = await req_customersIn(city, field)
  if (!success) return { customers: [], failure: msg }
  const place = { latitude, longitude }
  const customers = data.data.map(({ id, accountName, [field]: stored }) => customerAt(place, id, String(accountName ?? ''), String(stored ?? '')))
  return { place, customers: customers.sort((a, b) => a.metres - b.metres) }
}

const metresInDegree = 111_320

export function customerAt(place: Coordinates, id: string, name: string, stored: string): NearbyCustomer {
  const [address = '', lnglat = ''] = stored.split('$$')
  const [lng = 0, lat = 0] = lnglat.split(',').map(Number)
  if (!lng || !lat) return { id, name, address, metres: Infinity }
  const point = bgps_gps(lng, lat)
  const from = {
    east: (point.lng - place.longitude) * metresInDegree * Math.cos(place.latitude * Math.PI / 180),
    south: (place.latitude - point.lat) * metresInDegree,
  }
  return { id, name, address, from, metres: Math.hypot(from.east, from.south) }
}

export const distanceText = (metres: number) => metres === Infinity ? ''
  : metres < 1000 ? `${Math.round(metres / 10) * 10}米` : `${(metres / 1000).toFixed(1)}公里`

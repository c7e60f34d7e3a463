import { type FieldValue, plainText } from '../control.ts'
import { pause } from '@/platform/index.ts'
import { presentPosition } from '@/utils/map.ts'
import { gps_bgps } from '@/utils/tools/places.ts'

/** Where the user is, in GCJ-02; null when the phone does not know. */
export async function findUser() {
  const { address, longitude, latitude } = await presentPosition()
  return address ? { address, longitude: Number(longitude), latitude: Number(latitude) } : null
}

/** What its user reads then. */
export const noPlace = '没有获取到当前位置'

/** In milliseconds. Indoors, many a phone never finds out where it is. */
const patience = 10_000

/** For so long after the phone has begun to look for a place, a save waits for it; then it goes on without. */
export const inTime = <Found>(search: Promise<Found>) => Promise.race([search, pause(patience)])

/** The same, as a location field holds it. */
export async function presentPlace(): Promise<FieldValue | null> {
  const place = await findUser()
  return place && placeValue(place.address, place.longitude, place.latitude)
}

/** A place in GCJ-02, as the server keeps it. */
export function placeValue(address: string, longitude: number, latitude: number): FieldValue {
  const { lng, lat } = gps_bgps(longitude, latitude)
  return { ...plainText(address), lnglat: `${lng},${lat}` }
}

import { type FieldValue, plainText } from '../control.ts'
import { presentPosition } from '@/utils/map.ts'
import { gps_bgps } from '@/utils/tools/places.ts'

/** Where the user is, in GCJ-02; null when the phone does not know. */
export async function findUser() {
  const { address, longitude, latitude } = await presentPosition()
  return address ? { address, longitude: Number(longitude), latitude: Number(latitude) } : null
}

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

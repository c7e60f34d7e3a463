import { type FieldValue, plainText } from '../control.ts'
import { messengerHost } from '@/platform/index.ts'
import { mapsA } from '@/utils/map.ts'
import { getLocation } from '@/utils/messenger.ts'

/** Where the user is, as a location field holds it; null when the phone does not know. */
export async function presentPlace(): Promise<FieldValue | null> {
  const { address, longitude, latitude } = messengerHost() ? await messengerPlace() : await mapsA()
  return address ? { ...plainText(address), lnglat: `${longitude},${latitude}` } : null
}

async function messengerPlace() {
  const { dwMap: { addres, longitude, latitude } } = await getLocation()
  return { address: addres, longitude, latitude }
}

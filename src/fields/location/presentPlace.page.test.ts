/*
 * Gives the phone a made-up position, lets `presentPlace` turn it into what the field stores, and
 * converts that back with `bgps_gps`. The address has to survive as it is, and both coordinates to
 * four decimals.
 */
import { afterEach, expect, test } from 'vitest'
import { presentPlace } from './presentPlace.ts'
import type { MessengerHost } from '@/platform/messenger.ts'
import { bgps_gps } from '@/utils/tools/places.ts'

afterEach(() => { delete window.messengerHost })

test('maps show the user where they were when they filled the field', async () => {
  const getPosition = async () => ({ longitude: 120.1551, latitude: 30.2741, address: '杭州火车站' })
  window.messengerHost = { getPosition } as Partial<MessengerHost> as MessengerHost
  const { g_value, lnglat = '' } = (await presentPlace())!
  // Longitude comes first in `lnglat`.
  const [longitude = 0, latitude = 0] = lnglat.split(',').map(Number)
  const shown = bgps_gps(longitude, latitude)
  expect([g_value, shown.lng.toFixed(4), shown.lat.toFixed(4)]).toEqual(['杭州火车站', '120.1551', '30.2741'])
})

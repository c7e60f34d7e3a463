/*
 * Replaces the browser's geolocation with the place held in a ref. Each lookup reads the current
 * place, turns its map coordinates back into satellite ones and reports them, or fails where the
 * place has no point.
 */
import { ref, watch } from 'vue'
import { workplaces } from '../organisation/places.ts'
import { signedInUser } from '@/core/session.ts'
import { type Coordinates, toGcj02 } from '@/platform/index.ts'

/**
 * Without a signed-in user, or for an organisation with no entry, the workplace of 1001 serves.
 */
const workplace = () => workplaces[signedInUser()?.oid ?? ''] ?? workplaces[1001]!

/** Where the phone can be. */
export const places = {
  公司: workplace,
  客户处: () => ({ longitude: workplace().longitude + 0.024, latitude: workplace().latitude + 0.018 }),
  未知: () => null,
} satisfies Record<string, () => Coordinates | null>

export const place = ref<keyof typeof places>('公司')

/** The phone's satellites answer in place of the browser's. */
export function connectPosition() {
  const geolocation = window.Geolocation?.prototype
  if (!geolocation) return
  const watches = new Map<number, () => void>()
  let lastWatch = 0

  geolocation.getCurrentPosition = (found, fail) => {
    const point = places[place.value]()
    if (point) found({ coords: measured(point) } as GeolocationPosition)
    else fail?.({ code: 2, message: 'Position unavailable' } as GeolocationPositionError)
  }
  geolocation.watchPosition = (...report) => {
    // Reports at once and again whenever the place changes, until clearWatch stops the watcher
    // under this id.
    watches.set(++lastWatch, watch(place, () => navigator.geolocation.getCurrentPosition(...report), { immediate: true }))
    return lastWatch
  }
  geolocation.clearWatch = id => {
    watches.get(id)?.()
    watches.delete(id)
  }
}

/** What satellites measure at a point of the country's maps. */
function measured(point: Coordinates): Coordinates {
  let { longitude, latitude } = point
  // The conversion is undone by approximation: each round shifts the guess by the distance that
  // its converted point still misses the target.
  for (let round = 0; round < 3; round++) {
    const shown = toGcj02({ longitude, latitude })
    longitude += point.longitude - shown.longitude
    latitude += point.latitude - shown.latitude
  }
  return { longitude, latitude }
}

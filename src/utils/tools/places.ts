import type { Coordinates } from '@/platform/index.ts'

// The published conversion between the two map coordinate systems, GCJ-02 and BD-09.
const k = 3000 * Math.PI / 180

/** GCJ-02 to BD-09, the system in which the server keeps positions. */
export function gps_bgps(lng: number, lat: number): { lat: number; lng: number } {
  const z = Math.hypot(lng, lat) + 0.00002 * Math.sin(lat * k)
  const angle = Math.atan2(lat, lng) + 0.000003 * Math.cos(lng * k)
  return { lat: z * Math.sin(angle) + 0.006, lng: z * Math.cos(angle) + 0.0065 }
}

/** BD-09 to GCJ-02, the system of the phone's positions and the map. */
export function bgps_gps(lng: number, lat: number): { lng: number; lat: number } {
  const x = lng - 0.0065
  const y = lat - 0.006
  const z = Math.hypot(x, y) - 0.00002 * Math.sin(y * k)
  const angle = Math.atan2(y, x) - 0.000003 * Math.cos(x * k)
  return { lng: z * Math.cos(angle), lat: z * Math.sin(angle) }
}

/** Records keep a place as its address, with the coordinates behind it. */
export function readPlace(stored: string): { address: string; lnglat: string } {
  const [address = '', lnglat = ''] = stored.split('$$')
  return { address, lnglat }
}

const metresInDegree = 111_320

/** How many metres a point lies east and south of a place; both in the same system. */
export const metresFrom = (place: Coordinates, point: Coordinates) => ({
  east: (point.longitude - place.longitude) * metresInDegree * Math.cos(place.latitude * Math.PI / 180),
  south: (place.latitude - point.latitude) * metresInDegree,
})

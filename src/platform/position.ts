export interface Coordinates {
  latitude: number
  longitude: number
}

/** Where the phone is, in GCJ-02, the coordinates of the country's maps; null when the user or the phone does not say. */
export const locate = () => new Promise<Coordinates | null>(resolve => {
  if (!('geolocation' in navigator)) return resolve(null)
  navigator.geolocation.getCurrentPosition(
    ({ coords }) => resolve(toGcj02(coords)),
    () => resolve(null),
    { enableHighAccuracy: true, timeout: 15_000 },
  )
})

/** Reports each change of it until the returned function is called. */
export function watchPlace(report: (place: Coordinates | null) => void): () => void {
  if (!('geolocation' in navigator)) return () => {}
  const watch = navigator.geolocation.watchPosition(
    ({ coords }) => report(toGcj02(coords)),
    () => report(null),
    { enableHighAccuracy: true },
  )
  return () => navigator.geolocation.clearWatch(watch)
}

// The published conversion of what satellites measure (WGS-84). It is defined for the country's territory only.

const earthRadius = 6378245
const flattening = 0.006693421622965943

export function toGcj02({ latitude, longitude }: Coordinates): Coordinates {
  const isCovered = longitude > 72.004 && longitude < 137.8347 && latitude > 0.8293 && latitude < 55.8271
  if (!isCovered) return { latitude, longitude }

  const x = longitude - 105
  const y = latitude - 35
  const angle = latitude / 180 * Math.PI
  const curve = 1 - flattening * Math.sin(angle) ** 2
  const north = -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * Math.sqrt(Math.abs(x))
    + waves(x, 20, 6) + waves(x, 20, 2) + waves(y, 20, 1) + waves(y, 40, 1 / 3) + waves(y, 160, 1 / 12) + waves(y, 320, 1 / 30)
  const east = 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * Math.sqrt(Math.abs(x))
    + waves(x, 20, 6) + waves(x, 20, 2) + waves(x, 20, 1) + waves(x, 40, 1 / 3) + waves(x, 150, 1 / 12) + waves(x, 300, 1 / 30)
  return {
    latitude: latitude + north * 180 * curve ** 1.5 / (earthRadius * (1 - flattening) * Math.PI),
    longitude: longitude + east * 180 * Math.sqrt(curve) / (earthRadius * Math.cos(angle) * Math.PI),
  }
}

const waves = (value: number, height: number, frequency: number) => height * 2 / 3 * Math.sin(value * frequency * Math.PI)

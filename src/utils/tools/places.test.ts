/*
 * Converts one point to the other map system and back; the way back is an approximation, so it is
 * compared to five decimals.
 */
import { expect, test } from 'vitest'
import { bgps_gps, gps_bgps } from './places.ts'

test('converts positions between the two map systems and back', () => {
  const there = gps_bgps(120.1551, 30.2741)
  expect(there.lng).toBeCloseTo(120.1616, 3)
  expect(there.lat).toBeCloseTo(30.28, 3)
  const back = bgps_gps(there.lng, there.lat)
  expect(back.lng).toBeCloseTo(120.1551, 5)
  expect(back.lat).toBeCloseTo(30.2741, 5)
})

import { afterEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useCountdown } from './countdown.ts'

afterEach(() => void vi.useRealTimers())

test('a countdown goes by the clock, also where the phone stopped its timer', () => {
  vi.useFakeTimers()
  const { running, left, start } = effectScope().run(() => useCountdown())!
  start()
  vi.advanceTimersByTime(5000)
  expect(left.value).toBe(55)
  vi.setSystemTime(Date.now() + 30_000)
  vi.advanceTimersByTime(1000)
  expect(left.value).toBe(24)
  vi.advanceTimersByTime(24_000)
  expect([running.value, left.value]).toEqual([false, 60])
})

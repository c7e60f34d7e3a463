/*
 * Checks with fake timers that a tap which throws still starts the pause, since `repeat` sets its
 * timer before calling `run`.
 */
import { expect, test, vi } from 'vitest'
import { repeat } from './timing.ts'

test('drops taps until the pause has passed, also after a failure', () => {
  vi.useFakeTimers()
  const run = vi.fn()
  expect(() => repeat(() => { throw new Error('failed') })).toThrow()
  repeat(run)
  vi.advanceTimersByTime(1500)
  repeat(run)
  repeat(run)
  expect(run).toHaveBeenCalledTimes(1)
  vi.useRealTimers()
})

/*
 * Two listeners hear one event, and the one that throws is called first.
 */
import { expect, test, vi } from 'vitest'
import { emitEvent, onEvent } from './events.ts'

test('a listener that fails keeps the news from nobody, and does not stop who tells them', () => {
  const report = vi.spyOn(window, 'reportError').mockImplementation(() => {})
  const heard = vi.fn()
  onEvent('appShow', () => { throw new Error('as the test wants it') })
  onEvent('appShow', heard)
  emitEvent('appShow')
  expect([heard, report].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})

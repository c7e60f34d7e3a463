/*
 * Checks that a reader id stays the same while it is stored and differs once it was removed.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { readerId } from './reader.ts'

test('tells readers apart, also where the address is not secure and browsers offer less', () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  // Leaves getRandomValues alone, bound because it fails when detached from its crypto object.
  vi.stubGlobal('crypto', { getRandomValues: crypto.getRandomValues.bind(crypto) })
  localStorage.removeItem('openId')
  const reader = readerId()
  expect(readerId()).toBe(reader)
  localStorage.removeItem('openId')
  expect(readerId()).not.toBe(reader)
})

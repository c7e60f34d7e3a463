import { expect, test, vi } from 'vitest'
import { cachingOperations } from './caches.ts'

test('a kept value is loaded once, and again when asked', async () => {
  const cacheObj: Record<string, string[]> = {}
  const load = vi.fn(async () => ['a'])
  const slot = { cacheObj, cacheId: 'Account', load }
  expect(await cachingOperations(slot)).toEqual(['a'])
  expect(await cachingOperations(slot)).toEqual(['a'])
  expect(load).toHaveBeenCalledTimes(1)
  load.mockResolvedValueOnce(['b'])
  expect(await cachingOperations({ ...slot, isDirectLoad: true, isSuperaddition: true })).toEqual(['a', 'b'])
})

test('a kept value stays when loading again fails', async () => {
  const cacheObj = { Account: { city: '杭州' } }
  expect(await cachingOperations({ cacheObj, cacheId: 'Account', load: async () => null, isDirectLoad: true })).toBeNull()
  expect(cacheObj.Account).toEqual({ city: '杭州' })
  await cachingOperations<object>({ cacheObj, cacheId: 'Account', cacheTarget: { level: 1 }, isSuperaddition: true })
  expect(cacheObj.Account).toEqual({ city: '杭州', level: 1 })
})

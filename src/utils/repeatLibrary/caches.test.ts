import { expect, test, vi } from 'vitest'
import { cachingBasicAttribute, cachingOperations } from './caches.ts'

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

test('a kept value can be a part of a store: kept aside, emptied by the kind of each member, and laid back', () => {
  const before = { text: 'a', flag: true, count: 2, list: [1], record: { a: 1 }, none: null, other: 'stays' }
  const $state = { ...before }
  const cache = {
    store: { $state, $patch: (changes: Partial<typeof $state>) => void Object.assign($state, changes) },
    keys: ['text', 'flag', 'count', 'list', 'record', 'none'] as const,
    cacheObj: {},
  }
  cachingBasicAttribute({ ...cache, type: 'collection' })
  cachingBasicAttribute({ ...cache, type: 'empty', coverObj: { count: 1 } })
  expect($state).toEqual({ text: '', flag: false, count: 1, list: [], record: {}, none: null, other: 'stays' })
  cachingBasicAttribute({ ...cache, type: 'allocation' })
  expect($state).toEqual(before)
})

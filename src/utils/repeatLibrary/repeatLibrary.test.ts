import { describe, expect, it, vi } from 'vitest'
import type { FilterGroup } from '@/core/records.ts'
import { disposeNav } from './anchors.ts'
import { cachingBasicAttribute, cachingOperations } from './caches.ts'
import { disposeMapDetailData, type MappedField, searchingLoop } from './mapping.ts'

describe('a kept value', () => {
  it('is loaded once, and again when asked', async () => {
    const cacheObj: Record<string, string[]> = {}
    const load = vi.fn(async () => ['a'])
    const slot = { cacheObj, cacheId: 'Account', load }
    expect(await cachingOperations(slot)).toEqual(['a'])
    expect(await cachingOperations(slot)).toEqual(['a'])
    expect(load).toHaveBeenCalledTimes(1)
    load.mockResolvedValueOnce(['b'])
    expect(await cachingOperations({ ...slot, isDirectLoad: true, isSuperaddition: true })).toEqual(['a', 'b'])
  })

  it('stays when loading again fails', async () => {
    const cacheObj = { Account: { city: '杭州' } }
    expect(await cachingOperations({ cacheObj, cacheId: 'Account', load: async () => null, isDirectLoad: true })).toBeNull()
    expect(cacheObj.Account).toEqual({ city: '杭州' })
    await cachingOperations<object>({ cacheObj, cacheId: 'Account', cacheTarget: { level: 1 }, isSuperaddition: true })
    expect(cacheObj.Account).toEqual({ city: '杭州', level: 1 })
  })

  it('can be a part of a store: kept aside, emptied by the kind of each member, and laid back', () => {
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
})

describe('the mapping of a chosen record', () => {
  const relations = [
    { mainField: 'c__kehu', result: [{ id: 'k1', name: '云帆科技' }] },
    { mainField: 'c__danjia', result: [{ id: '9', name: '9.00' }] },
    { associateField: 'c__lianxiren', relationField: 'accountId' },
  ]

  it('fills fields, an own value before an implied one, and restricts references', () => {
    const fields: Record<string, MappedField> = {}
    const filters: Record<string, FilterGroup> = {}
    disposeMapDetailData({ destName: 'c__danjia', destValue: '12' }, { value: 'v', cascade: relations }, fields, filters)
    expect(fields).toEqual({
      c__kehu: { fieldName: 'c__kehu', mainField: 'c__kehu', value: 'v', label: '云帆科技', fieldValue: 'k1' },
      c__danjia: { fieldName: 'c__danjia', label: '12', fieldValue: '12' },
    })
    expect(filters.c__lianxiren!.filters).toEqual([{ fieldName: 'accountId', operator: '=', value: '12' }])
  })

  it('finds the implied entries in lists and in nested records', () => {
    const nested = { cascade: [{ ...relations[0]!, cascade: { cascade: [relations[1]!] } }] }
    expect(searchingLoop([{ destName: 'a', cascade: relations }, { destName: 'b', cascade: nested }, { destName: 'c' }])
      .map(entry => `${entry.destName}=${entry.destValue}`))
      .toEqual(['c__kehu=k1', 'c__danjia=9', 'c__kehu=k1', 'c__danjia=9'])
  })
})

it('numbers the anchors of sections and detail groups', () => {
  const anchors = disposeNav([{ title: '基本信息' }, { title: '其他' }])([{}, {}])
  expect(anchors.map(({ name, id }) => `${id} ${name}`)).toEqual(['from0 基本信息', 'from1 其他', 'mx0 明细1', 'mx1 明细2'])
})

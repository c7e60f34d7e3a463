import { expect, test } from 'vitest'
import { disposeMapDetailData, type MappedField, searchingLoop } from './mapping.ts'
import type { FilterGroup } from '@/core/condition.ts'

const relations = [
  { mainField: 'c__kehu', result: [{ id: 'k1', name: '云帆科技' }] },
  { mainField: 'c__danjia', result: [{ id: '9', name: '9.00' }] },
  { associateField: 'c__lianxiren', relationField: 'accountId' },
]

test('the mapping of a chosen record fills fields, an own value before an implied one, and restricts references', () => {
  const fields: Record<string, MappedField> = {}
  const filters: Record<string, FilterGroup> = {}
  disposeMapDetailData({ destName: 'c__danjia', destValue: '12' }, { value: 'v', cascade: relations }, fields, filters)
  expect(fields).toEqual({
    c__kehu: { fieldName: 'c__kehu', mainField: 'c__kehu', value: 'v', label: '云帆科技', fieldValue: 'k1' },
    c__danjia: { fieldName: 'c__danjia', label: '12', fieldValue: '12' },
  })
  expect(filters.c__lianxiren!.filters).toEqual([{ fieldName: 'accountId', operator: '=', value: '12' }])
})

test('the mapping of a chosen record finds the implied entries in lists and in nested records', () => {
  const nested = { cascade: [{ ...relations[0]!, cascade: { cascade: [relations[1]!] } }] }
  expect(searchingLoop([{ destName: 'a', cascade: relations }, { destName: 'b', cascade: nested }, { destName: 'c' }])
    .map(entry => `${entry.destName}=${entry.destValue}`))
    .toEqual(['c__kehu=k1', 'c__danjia=9', 'c__kehu=k1', 'c__danjia=9'])
})

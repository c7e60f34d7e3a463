import { expect, test } from 'vitest'
import { writeQuery } from './address.ts'

test.each([
  [[{}, undefined], ''],
  [[{ page_no: 1, isDeleted: 0, senior: false }], '?page_no=1&isDeleted=0&senior=false'],
  [[{ keyword: '', none: undefined, nothing: null }], '?keyword='],
  [[{ keyword: 'a&b=1 客' }], '?keyword=a%26b%3D1%20%E5%AE%A2'],
  [[{ fields: ['name', 'phone'] }], '?fields=name%2Cphone'],
  [[{ loginToken: 'present' }, { loginToken: 'named' }], '?loginToken=named'],
])('%j is written as %s', (groups, address) => {
  expect(writeQuery(...groups)).toBe(address)
})

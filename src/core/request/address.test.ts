/*
 * Checks how values are written into a query and when an address counts as lying on a server.
 */
import { expect, test } from 'vitest'
import { liesOn, writeQuery } from './address.ts'

// Zero, false and empty texts stay, null and undefined go; half of a surrogate pair is dropped,
// and a later group overrides an earlier one.
test.each([
  [[{}, undefined], ''],
  [[{ page_no: 1, isDeleted: 0, senior: false }], '?page_no=1&isDeleted=0&senior=false'],
  [[{ keyword: '', none: undefined, nothing: null }], '?keyword='],
  [[{ keyword: 'a&b=1 客' }], '?keyword=a%26b%3D1%20%E5%AE%A2'],
  [[{ keyword: '😀客\ud83d' }], '?keyword=%F0%9F%98%80%E5%AE%A2'],
  [[{ fields: ['name', 'phone'] }], '?fields=name%2Cphone'],
  [[{ loginToken: 'present' }, { loginToken: 'named' }], '?loginToken=named'],
])('%j is written as %s', (groups, address) => {
  expect(writeQuery(...groups)).toBe(address)
})

// Origins are compared: 443 is the default port of https, and what stands before "@" is a user
// name, not the host.
test.each([
  ['https://org.example.com/confirm?uid=1', true],
  ['https://org.example.com:443/confirm', true],
  ['https://org.example.com.other.example/confirm', false],
  ['https://org.example.com@other.example/confirm', false],
  ['http://org.example.com/confirm', false],
  ['https://org.example.com:8443/confirm', false],
  ['//org.example.com/confirm', false],
])('%s lies on the server: %s', (address, expected) => {
  expect(liesOn(address, 'https://org.example.com/')).toBe(expected)
})

/*
 * Tables of accepted and refused texts for the three checks.
 */
import { expect, test } from 'vitest'
import { isMailBoxAvailable, isPhoneAvailable, isWebAddress } from './checks.ts'

// The missing comma in the fifth case passes because the pattern makes it optional. Extensions
// pass since the 400 pattern is open at the end and the last one at the start.
test.each([
  ['', true],
  ['13800000001', true],
  ['138********', true],
  ['13800000001,13900000002', true],
  ['1380000000113900000002', true],
  ['12800000001', false],
  ['0571-88880001', true],
  ['400-8000001 转 2', true],
  ['转 05718888001', true],
  ['8888', false],
])('takes "%s" for a phone number: %s', (text, accepted) => expect(isPhoneAvailable(text)).toBe(accepted))

test.each([
  ['lin.yue@example.com', true],
  ['lin@mail.example.com.cn', true],
  ['.lin@example.com', false],
  ['lin@example', false],
  ['lin yue@example.com', false],
])('takes "%s" for a mail address: %s', (text, accepted) => expect(isMailBoxAvailable(text)).toBe(accepted))

// The last case has 100,000 characters before its wrong ending: a pattern that tried all
// combinations would not come back in time.
test.each([
  ['https://s.example.cn/3', true],
  ['HTTP://example.com/s/3?signin@id=211-1', true],
  ['https://example.com//s/', true],
  ['https://example..com/s', false],
  ['https://example.com/s?', false],
  ['ftp://example.com/s', false],
  [`https://${'a/'.repeat(50_000)}..`, false],
])('takes "%.40s" for a web address: %s', (text, accepted) => expect(isWebAddress(text)).toBe(accepted))

import { expect, test } from 'vitest'
import { accountIn, isMailBoxAvailable, isPhoneAvailable, isWebAddress } from './checks.ts'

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
  ['13800000001', '13800000001'],
  ['\u202a+86 138-0000-0001\u202c', '13800000001'],
  ['0086\u00a0138\u200b00000001 ', '13800000001'],
  ['8613800000001', '13800000001'],
  [' 8613800000001@example.com', '8613800000001@example.com'],
  ['+1 380 000 0001', '+1 380 000 0001'],
  ['0571-88880001', '0571-88880001'],
])('reads the account "%s" as "%s"', (text, account) => expect(accountIn(text)).toBe(account))

test.each([
  ['lin.yue@example.com', true],
  ['lin@mail.example.com.cn', true],
  ['.lin@example.com', false],
  ['lin@example', false],
  ['lin yue@example.com', false],
])('takes "%s" for a mail address: %s', (text, accepted) => expect(isMailBoxAvailable(text)).toBe(accepted))

test.each([
  ['https://s.example.cn/3', true],
  ['HTTP://example.com/s/3?signin@id=211-1', true],
  ['https://example.com//s/', true],
  ['https://example..com/s', false],
  ['https://example.com/s?', false],
  ['ftp://example.com/s', false],
  [`https://${'a/'.repeat(50_000)}..`, false],
])('takes "%.40s" for a web address: %s', (text, accepted) => expect(isWebAddress(text)).toBe(accepted))

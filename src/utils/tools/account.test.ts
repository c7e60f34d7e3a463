import { expect, test } from 'vitest'
import { accountIn } from './account.ts'

test.each([
  ['13800000001', '13800000001'],
  ['\u202a+86 138-0000-0001\u202c', '13800000001'],
  ['0086\u00a0138\u200b00000001 ', '13800000001'],
  ['8613800000001', '13800000001'],
  [' 8613800000001@example.com', '8613800000001@example.com'],
  ['+1 380 000 0001', '+1 380 000 0001'],
  ['0571-88880001', '0571-88880001'],
])('reads the account "%s" as "%s"', (text, account) => expect(accountIn(text)).toBe(account))

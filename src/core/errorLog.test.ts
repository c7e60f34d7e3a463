/*
 * Checks that redact masks whole query strings and named secrets, yet keeps user ids and a plain
 * question mark.
 */
import { expect, test } from 'vitest'
import { redact } from './errorLog.ts'

test.each([
  ['GET https://a.cn/gw/x?loginToken=abc&id=1 failed', 'GET https://a.cn/gw/x?… failed'],
  ['{"loginToken":"abc","userId":"7"}', '{"loginToken":"…","userId":"7"}'],
  ['userpass: geheim', 'userpass: …'],
  ['确定吗? 是', '确定吗? 是'],
])('%s is logged as %s', (text, logged) => {
  expect(redact(text)).toBe(logged)
})

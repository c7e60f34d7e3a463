import { expect, test } from 'vitest'
import { redact } from './errorLog.ts'
import { readPushMessage } from './pushMessage.ts'

test.each([
  ['{title=Hello, content=World}', { title: 'Hello', content: 'World' }],
  ['{content=到账 5 元, type=1}', { title: '', content: '到账 5 元' }],
  ['x', null],
  [{ id: 1 }, { title: 'own title', content: 'own text' }],
  [undefined, null],
])('the push payload %j tells %j', (payload, told) => {
  expect(readPushMessage({ title: 'own title', content: 'own text', payload })).toEqual(told)
})

test.each([
  ['GET https://a.cn/gw/x?loginToken=abc&id=1 failed', 'GET https://a.cn/gw/x?… failed'],
  ['{"loginToken":"abc","userId":"7"}', '{"loginToken":"…","userId":"7"}'],
  ['userpass: geheim', 'userpass: …'],
  ['确定吗? 是', '确定吗? 是'],
])('%s is logged as %s', (text, logged) => {
  expect(redact(text)).toBe(logged)
})

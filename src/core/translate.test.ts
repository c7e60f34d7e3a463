/*
 * Checks that translate finds nested texts and returns everything else unchanged: section names,
 * string properties such as length, and inherited names such as toString.
 */
import { expect, test } from 'vitest'
import { translate } from './translate.ts'

test.each([
  ['search', '搜索'],
  ['popup.canNotBeEmpty', '不能为空'],
  ['login.tip.content.suffix', '了解详细信息。如你同意,请点击同意开始接受我们的服务。'],
  ['popup.reset', 'popup.reset'],
  ['popup', 'popup'],
  ['search.length', 'search.length'],
  ['popup.toString.name', 'popup.toString.name'],
  ['请求超时, 请检查网络状况', '请求超时, 请检查网络状况'],
])('%s reads %s', (key, text) => {
  expect(translate(key)).toBe(text)
})

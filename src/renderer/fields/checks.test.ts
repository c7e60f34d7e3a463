/*
 * Builds one check from three rules and runs four texts through it.
 */
import { expect, test } from 'vitest'
import { checkOf } from './checks.ts'
import { expressionItem } from '@/material/parts.ts'

test('of several broken rules, lengths are told before patterns, in whichever order they were drawn', () => {
  const expression = [['regexp', 'number'], ['maxlength', '5'], ['minlength', '3']].map(([type, value]) => expressionItem.read({ type, value }))
  const check = checkOf({ expression, label: { text: '单号' } })
  // 'ab' also breaks the number pattern, yet its length is told; 'abcd' has a good length, so the
  // pattern is.
  expect(['ab', 'abcdef', 'abcd', '1234'].map(check)).toEqual(['单号不能小于3个字符', '单号不能大于5个字符', '校验不通过', undefined])
})

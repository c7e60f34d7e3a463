/*
 * Checks where `nameBreak` ends the first line.
 */
import { expect, test } from 'vitest'
import { nameBreak } from './nameBreak.ts'

// `标准价` is below the nine characters of a long name; the purely Latin name has no two adjacent
// Chinese characters.
test.each([
  ['佛山远科集团有限公司', '佛山远科集团'],
  ['杭州远科新能源有限公司', '杭州远科新能源'],
  ['广州市天河区科技发展服务中心', '广州市天河区科技'],
  ['杭州远科（集团）有限公司', '杭州远科（集团）'],
  ['深圳ABC电子科技有限公司', '深圳ABC电子科技'],
  ['Blue Ocean Trading 有限公司', 'Blue Ocean Trading'],
  ['杭州市滨江大道88号会展中心3号厅', '杭州市滨江大道88号'],
  // These break by themselves, or never.
  ['标准价', undefined],
  ['Blue Ocean Trading Limited', undefined],
])('"%s" breaks behind "%s"', (name, first) => {
  expect(nameBreak(name)).toBe(first)
})

/*
 * Checks how `mention` rewrites a text when people are chosen and left out.
 */
import { expect, test } from 'vitest'
import { mention } from './mentions.ts'

/**
 * Without the filter, an empty text would give one person with an empty name.
 */
const named = (names: string) => names.split(' ').filter(Boolean).map(name => ({ id: name, name }))

// `张伟` is added although `张伟明` contains it, because longer chosen names are taken out before the
// search.
test.each([
  ['同意，请跟进', '周建明 吴佳怡', '', '同意，请跟进@周建明 @吴佳怡'],
  ['同意@周建明', '周建明 吴佳怡', '', '同意@周建明@吴佳怡'],
  ['同意,好@周建明 @吴佳怡', '吴佳怡', '周建明', '同意,好@吴佳怡'],
  ['同意@周建明 请核对@吴佳怡', '', '周建明 吴佳怡', '同意请核对'],
  ['周建明已核对@张伟', '', '周建明', '周建明已核对@张伟'],
  ['同意@张伟明', '张伟明 张伟', '', '同意@张伟明@张伟'],
  ['同意', '周建明 全公司', '', '同意@全公司 @周建明'],
])('in "%s", choosing "%s" and leaving out "%s" gives "%s"', (text, chosen, removed, expected) => {
  expect(mention(text, { chosen: named(chosen), removed: named(removed) })).toBe(expected)
})

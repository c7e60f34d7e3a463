/*
 * Checks `treeOf` on rows written as "id parent" and outlined as nested arrays; d names a parent
 * that no row has.
 */
import { expect, test } from 'vitest'
import { treeOf } from './tree.ts'

test('what lies under something unknown stands at the top', () => {
  const rows = ['a', 'b a', 'c b', 'd unknown', 'e a'].map(text => text.split(' ')).map(([id = '', parent = '']) => ({ id, parent, name: id }))
  const outline = (nodes: ReturnType<typeof treeOf>): unknown[] => nodes.map(({ id, children }) => [id, ...outline(children)])
  expect(outline(treeOf(rows))).toEqual([['a', ['b', ['c']], ['e']], ['d']])
})

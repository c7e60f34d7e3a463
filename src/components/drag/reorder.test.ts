/*
 * Moves one tile in grids spelled as strings, a letter for each tile, and checks the order and the
 * keys that result.
 */
import { expect, test } from 'vitest'
import { inOrder, layTiles, moveTile } from './reorder.ts'

const tiles = (names: string) => layTiles([...names].map(name => ({ name, fixed: name === 'F' })))

test.each([
  ['ABCD', 0, 2, 'BCAD', [0, 1, 2, 3]],
  ['ABCD', 3, 0, 'DABC', [0, 1, 2, 3]],
  // The fixed tile stays where it is; the others slide past it.
  ['AFBC', 0, 3, 'BFCA', [1, 1, 2, 3]],
  ['AFBC', 3, 0, 'CFAB', [0, 1, 1, 3]],
  ['ABF', 0, 2, 'ABF', [0, 1, 2]],
  ['AB', 0, 5, 'AB', [0, 1]],
])('%s, tile %i to slot %i: %s', (names, from, to, order, keys) => {
  const moved = moveTile(tiles(names), from, to)
  expect(inOrder(moved).map(item => item.name).join('')).toBe(order)
  // In AFBC, A takes slot 3 and its key 3; B skips F into slot 0 but lowers its key by one, to 1.
  expect(moved.toSorted((a, b) => a.slot - b.slot).map(tile => tile.realKey)).toEqual(keys)
})

/** A tile of a grid. Slots count row by row; a fixed tile keeps its slot for ever. */
export interface Tile<T> {
  item: T
  fixed: boolean
  slot: number
  /** The tile's number among all tiles as pages know it. */
  realKey: number
}

/** Items whose `fixed` is set cannot be moved. */
export const layTiles = <T extends object>(items: readonly T[]): Tile<T>[] =>
  items.map((item, slot) => ({ item, fixed: 'fixed' in item && !!item.fixed, slot, realKey: slot }))

export const inOrder = <T>(tiles: readonly Tile<T>[]): T[] =>
  [...tiles].sort((a, b) => a.slot - b.slot).map(tile => tile.item)

/** Puts the tile of one slot into another; those between slide one place, past fixed tiles. */
export function moveTile<T>(tiles: readonly Tile<T>[], from: number, to: number): Tile<T>[] {
  const fixed = new Set(tiles.filter(tile => tile.fixed).map(tile => tile.slot))
  const target = tiles.find(tile => tile.slot === to)
  if (!target || target.fixed || from === to) return [...tiles]
  const step = from < to ? -1 : 1

  return tiles.map(tile => {
    if (tile.fixed) return tile
    if (tile.slot === from) return { ...tile, slot: to, realKey: target.realKey }
    const between = from < to ? tile.slot > from && tile.slot <= to : tile.slot >= to && tile.slot < from
    if (!between) return tile
    let slot = tile.slot + step
    while (fixed.has(slot)) slot += step
    return { ...tile, slot, realKey: tile.realKey + step }
  })
}

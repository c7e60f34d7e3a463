export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** A list that two people changed: what somebody added is there, what somebody removed is gone. `before` are the keys that both began with. */
export function joinLists<Entry>(
  before: readonly string[], mine: readonly Entry[], stored: readonly Entry[], keyOf: (entry: Entry) => string = String,
): Entry[] {
  const [had, held, there] = [before, mine.map(keyOf), stored.map(keyOf)].map(keys => new Set(keys)) as [Set<string>, Set<string>, Set<string>]
  return [
    ...stored.filter(entry => held.has(keyOf(entry)) || !had.has(keyOf(entry))),
    ...mine.filter(entry => !had.has(keyOf(entry)) && !there.has(keyOf(entry))),
  ]
}

export interface CacheSlot<T extends object> {
  /** Lies in the caller's state; the value is kept in it under `cacheId`. */
  cacheObj: Record<string, T>
  cacheId: string
  /** Kept in place of a loaded value. */
  cacheTarget?: T
  /** Tells the user itself when it fails, and returns null. */
  load?: () => Promise<T | null>
  /** Adds a new value to the kept one: the next page of a list, or more members of a record. */
  isSuperaddition?: boolean
  /** Loads although a value is kept. */
  isDirectLoad?: boolean
}

/** The kept value, loaded when there is none; null when loading failed. */
export async function cachingOperations<T extends object>(slot: CacheSlot<T>): Promise<T | null> {
  const { cacheObj, cacheId } = slot
  const isKept = !!cacheObj[cacheId]
  const target = isKept && slot.isDirectLoad ? undefined : slot.cacheTarget
  if (isKept && !slot.isDirectLoad && !target) return cacheObj[cacheId]!

  const value = target ?? await slot.load?.() ?? null
  if (value) cacheObj[cacheId] = slot.isSuperaddition ? add(cacheObj[cacheId], value) : value
  return value && cacheObj[cacheId]!
}

function add<T extends object>(kept: T | undefined, value: T): T {
  if (!kept) return value
  return Array.isArray(kept) && Array.isArray(value) ? [...kept, ...value] as T : { ...kept, ...value }
}

export interface StateCache<State extends object> {
  store: { $state: State; $patch(changes: Partial<State>): void }
  keys: readonly (keyof State)[]
  /** Keeps the values aside in `cacheObj`, lays them back into the store, or empties them there. */
  type: 'collection' | 'allocation' | 'empty'
  cacheObj?: Partial<State>
  /** Goes into the store as well, and wins over the others. */
  coverObj?: Partial<State>
}

/** Lets a page that is opened again go on from where it was, or start anew. */
export function cachingBasicAttribute<State extends object>(
  { store, keys, type, cacheObj = {}, coverObj }: StateCache<State>,
) {
  const changes: Partial<State> = {}
  for (const key of keys) {
    if (type === 'collection') cacheObj[key] = store.$state[key]
    else changes[key] = type === 'empty' ? emptyValue(store.$state[key]) as State[typeof key] : cacheObj[key]
  }
  store.$patch({ ...changes, ...coverObj })
}

function emptyValue(value: unknown) {
  if (Array.isArray(value)) return []
  if (value === null) return null
  if (typeof value === 'object') return {}
  return typeof value === 'boolean' ? false : typeof value === 'number' ? 0 : ''
}

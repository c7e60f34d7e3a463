export interface CacheSlot<T extends object> {
  /** The value is kept in here, under `cacheId`. */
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

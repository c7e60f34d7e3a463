import type { Item } from './item.ts'
import { onSessionReset } from '@/core/session.ts'

/*
 * On a slow network, people act on an item again while their last act is on its way. That would undo the second one when it
 * arrives, or say the same twice. So there is no second act until its user sees what became of the first.
 */
const running = new Set<() => string | undefined>()
const changedAt = new Map<string, number>()
onSessionReset(() => {
  running.clear()
  changedAt.clear()
})

/** A new item learns its id on the way. */
export async function actOn<Result>(idOf: () => string | undefined, act: () => Promise<Result>): Promise<Result> {
  running.add(idOf)
  try {
    return await act()
  } finally {
    running.delete(idOf)
  }
}

/** What was read of an item until now is no longer true. Whoever calls this reports the change, too. */
export const outdate = (id: string) => void changedAt.set(id, performance.now())

export const isOutdated = ({ id, readAt }: Item) =>
  readAt < (changedAt.get(id) ?? 0) || [...running].some(idOf => idOf() === id)

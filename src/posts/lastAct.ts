import type { Item } from './item.ts'
import { onSessionReset } from '@/core/session.ts'

/*
 * On a slow network, people withdraw an application while their last change of it is on its way: that would open it again. So an
 * item takes no second act until its page shows what became of the first.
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

/** For what was changed: whatever was read before is not what is stored. Pages read it anew when they hear of the change. */
export const outdate = (id: string) => void changedAt.set(id, performance.now())

/** Whether its user has yet to see what they did last. */
export const isOutdated = ({ id, readAt }: Item) =>
  readAt < (changedAt.get(id) ?? 0) || [...running].some(idOf => idOf() === id)

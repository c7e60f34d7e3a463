import type { Item } from './item.ts'
import { onSessionReset } from '@/core/session.ts'

/*
 * On a slow network, people withdraw an application while their last change of it is on its way: that would open it again. So an
 * item takes no second act until its page shows what became of the first.
 */
const running = new Set<(item: Item) => boolean>()
const changedAt = new Map<string, number>()
onSessionReset(() => {
  running.clear()
  changedAt.clear()
})

export async function actOn<Result>(isIt: (item: Item) => boolean, act: () => Promise<Result>): Promise<Result> {
  running.add(isIt)
  try {
    return await act()
  } finally {
    running.delete(isIt)
  }
}

/** For what was changed: whatever was read before is not what is stored. Pages read it anew when they hear of the change. */
export const outdate = (id: string) => void changedAt.set(id, performance.now())

export const isUnderWay = (item: Item) => [...running].some(isIt => isIt(item))

/** Whether its user has yet to see what they did last. */
export const isOutdated = (item: Item) => item.readAt < (changedAt.get(item.id) ?? 0) || isUnderWay(item)

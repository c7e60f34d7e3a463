import { onSessionReset } from '@/core/session.ts'

/*
 * On a slow network, people withdraw an application while their last change of it is on its way: that would open it again. Or they
 * edit a record anew, and find it as it was before. So nothing takes a second act until its page shows what became of the first.
 */

/** An item, or a record. */
interface Thing {
  id: string
  content?: string
}

const running = new Set<(thing: Thing) => boolean>()
const changedAt = new Map<string, number>()
onSessionReset(() => {
  running.clear()
  changedAt.clear()
})

export async function actOn<Result>(isIt: (thing: Thing) => boolean, act: () => Promise<Result>): Promise<Result> {
  running.add(isIt)
  try {
    return await act()
  } finally {
    running.delete(isIt)
  }
}

/** For what was changed: whatever was read before is not what is stored. Pages read it anew when they hear of the change. */
export const outdate = (id: string) => void changedAt.set(id, performance.now())

export const isUnderWay = (thing: Thing) => [...running].some(isIt => isIt(thing))

/** What its user reads then. */
export const underWay = '之前的修改还在提交，请稍后再试'

/** Whether its user has yet to see what they did last. */
export const isOutdated = (item: Thing & { readAt: number }) => item.readAt < (changedAt.get(item.id) ?? 0) || isUnderWay(item)

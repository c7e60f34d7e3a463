import { settle } from './actions.ts'
import { readPresent } from './feedQuery.ts'
import type { Item } from './item.ts'
import { stepsIn } from './progress.ts'
import { failure } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { currentPage, keepPage, pickDate, whileLoading } from '@/platform/index.ts'
import { comment_modifyTheModule } from '@/services/event/items.ts'
import { momentOf, timeFormat } from '@/utils/dates.ts'

export const isCompleted = ({ finished, endTime }: Item) => finished === '1' && !!endTime

/** Asks when a to-do was done. Nothing else of it changes. Null when it stays as it is; the user knows why. */
export async function completeTodo({ kind, id }: Item): Promise<true | null> {
  const now = timeFormat(Date.now(), 5)
  const time = await pickDate({ title: '完成时间', value: now, fields: 'minute' })
  if (!time) return null
  if (time > timeFormat(Date.now(), 5)) return tell('不能大于当前时间')
  const reply = await keepPage(currentPage.value!, whileLoading('完成中...', async () => {
    const present = await readPresent('Activity', id)
    if (!present) return null
    // When it was finished first counts.
    if (isCompleted(present)) return failure('refused', '已经完成，无需再次完成')
    const { type, principal, progress, relatedProgress } = present
    const item = { activityId: id, systemTypeCode: type, endTime: momentOf(time), principalId: principal?.id, finished: '1' }
    // A step of a related record stays in a field of its own.
    return comment_modifyTheModule('Activity', [], [], [], '', item, stepsIn(relatedProgress).length ? undefined : progress?.id)
  }))
  return reply && settle(reply, { kind, id }, '完成待办')
}

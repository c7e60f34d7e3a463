import { deleteWritten } from './deleteWritten.ts'
import { entityOf, type Item } from './item.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { translate } from '@/core/translate.ts'
import { tellAt } from '@/form/atPage.ts'
import { rewardKind } from '@/form/entryKinds.ts'
import { actOn } from '@/form/lastAct.ts'
import { NewEntry, sendOnce } from '@/form/outbox.ts'
import { currentPage, isOnline, keepPage, type Page, toast } from '@/platform/index.ts'
import { req_addGoldReward, req_delete, req_fabulous } from '@/services/event/items.ts'
import { recordChanged } from '@/utils/changes.ts'

const changed = ({ kind, id }: Pick<Item, 'kind' | 'id'>) => recordChanged({ entity: entityOf(kind), id, how: 'updated' })

/** Tells what became of an action; null when it failed. Then, too, the item is read again: a colleague may have been faster. */
export function settle({ success, msg, reason }: ResponseData, item: Pick<Item, 'kind' | 'id'>, done: string): true | null {
  toast(success ? done : msg)
  if (reason !== 'offline' || isOnline()) changed(item)
  return success || null
}

const liking = new Set<string>()
/** What the last tap made of the user's like, until the item is read again. */
const newLikes = new WeakMap<Item, string>()

/** Likes an item, or takes that back. A second tap before the server knows of the first one does nothing. */
export async function toggleLike(item: Item, beforeRefresh?: () => void): Promise<true | null> {
  if (liking.has(item.id)) return null
  liking.add(item.id)
  const like = newLikes.get(item) ?? item.like
  const reply = await keepPage(currentPage.value!, like ? req_delete(like) : req_fabulous({ objectId: item.id, flag: 1 }))
  liking.delete(item.id)
  if (reply.success) {
    newLikes.set(item, like ? '' : reply.data as string)
    beforeRefresh?.()
  }
  return settle(reply, item, translate(like ? 'comment.cancel' : 'comment.fabulous'))
}

export async function deleteItem(item: Pick<Item, 'kind' | 'id'>, page?: Page): Promise<true | null> {
  const entity = entityOf(item.kind)
  if (!await actOn(({ id }) => id === item.id, () => deleteWritten(entity, item.id, page))) return null
  recordChanged({ entity, id: item.id, how: 'deleted' })
  return true
}

export const rewardWords = (amount: string) => `打赏${amount}金币`

/** Rewards an item, once. `begin` is called when the user starts typing: it notes which rewards are there already. */
export function createReward(item: Pick<Item, 'kind' | 'id'>, page?: Page) {
  const start = () => new NewEntry(rewardKind(item.id), { page })
  let entry = start()

  async function give(amount: string, reason: string): Promise<true | null> {
    if (!/^[1-9]\d*$/.test(amount)) return tellAt(page, '请输入打赏的金币数')
    const sent = { values: { activityId: item.id, goldValue: amount, content: reason }, words: rewardWords(amount) }
    const { success, msg } = await sendOnce(entry, sent, () => req_addGoldReward(item.id, amount, undefined, undefined, reason))
    if (!success) return tellAt(page, msg)
    // The next one is another one.
    entry = start()
    changed(item)
    return true
  }

  return { begin: () => entry.begin(), give }
}

import { entityOf, type Item } from './item.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import { toast } from '@/platform/index.ts'
import {
  req_addGoldReward, req_delActivityRelated, req_delete, req_fabulous, req_SetFreshVote,
} from '@/services/event/items.ts'
import { recordChanged } from '@/utils/changes.ts'

const changed = ({ kind, id }: Pick<Item, 'kind' | 'id'>) => recordChanged({ entity: entityOf(kind), id, how: 'updated' })

/** Tells what became of an action, and all pages that show the item; null when it failed. */
function settle({ success, msg }: ResponseData, item: Pick<Item, 'kind' | 'id'>, done: string): true | null {
  if (!success) return tell(msg)
  toast(done)
  changed(item)
  return true
}

const liking = new Set<string>()

/** Likes an item, or takes that back. A second tap before the server knows of the first one does nothing. */
export async function toggleLike(item: Item) {
  if (liking.has(item.id)) return
  liking.add(item.id)
  const reply = await (item.like ? req_delete(item.like) : req_fabulous({ objectId: item.id, flag: 1 }))
  liking.delete(item.id)
  settle(reply, item, translate(item.like ? 'comment.cancel' : 'comment.fabulous'))
}

const outsideRange = '不在投票范围内'

export async function castVote(item: Item, chosen: readonly string[]): Promise<true | null> {
  const reply = await req_SetFreshVote(item.id, chosen.join())
  if (reply.reason === 'refused') return tell(outsideRange)
  return settle(reply, item, reply.data || '投票成功')
}

export async function deleteItem(item: Pick<Item, 'kind' | 'id'>): Promise<true | null> {
  const { success, msg } = await req_delActivityRelated(item.id)
  if (!success) return tell(msg)
  toast('删除成功')
  recordChanged({ entity: entityOf(item.kind), id: item.id, how: 'deleted' })
  return true
}

export async function rewardItem(item: Pick<Item, 'kind' | 'id'>, amount: string, reason: string): Promise<true | null> {
  if (!/^[1-9]\d*$/.test(amount)) return tell('请输入打赏的金币数')
  return settle(await req_addGoldReward(item.id, amount, undefined, undefined, reason), item, '打赏成功')
}

import { shallowReactive } from 'vue'
import { settle } from '../actions.ts'
import type { VoteItem } from './index.ts'
import { onSessionReset, signedInUser } from '@/core/session.ts'
import { currentPage, keepPage } from '@/platform/index.ts'
import { req_SetFreshVote } from '@/services/event/items.ts'

/** What the user has voted for, by item. It counts at once: the answer that has it may take long, or get lost. */
const cast = shallowReactive(new Map<string, { chosen: readonly string[]; castAt: number }>())
onSessionReset(() => cast.clear())

const outsideRange = '不在投票范围内'

export async function castVote(item: VoteItem, chosen: readonly string[]): Promise<true | null> {
  const reply = await keepPage(currentPage.value!, req_SetFreshVote(item.id, chosen.join()))
  if (reply.reason === 'refused') reply.msg = outsideRange
  if (reply.success) cast.set(item.id, { chosen, castAt: performance.now() })
  return settle(reply, item, reply.data || '投票成功')
}

/** How a vote stands, with that of the user. */
export function presentVote({ id, readAt, vote }: VoteItem): VoteItem['vote'] {
  const mine = cast.get(id)
  if (!mine || vote.hasVoted || readAt >= mine.castAt) return vote
  const { userId = '', userName = '' } = signedInUser() ?? {}
  return {
    ...vote,
    hasVoted: true,
    voted: [...vote.voted, { id: userId, name: vote.isAnonymous ? '' : userName }],
    options: vote.options.map(option => mine.chosen.includes(option.id) ? { ...option, count: option.count + 1 } : option),
  }
}

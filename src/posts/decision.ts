import { all, rereadItem } from './feedQuery.ts'
import { type Attempt, sendOnce } from './findSent.ts'
import { application, type CostLine, type Item } from './item.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { tell } from '@/core/tell.ts'
import { toast } from '@/platform/index.ts'
import { req_cost_list } from '@/services/event/feed.ts'
import { req_ApprovalEntityAdd, req_updateType } from '@/services/event/items.ts'
import { recordChanged } from '@/utils/changes.ts'
import type { Named } from '@/utils/choosePeople.ts'

/** What can become of an application, by the state that it gets. */
export const decisions = {
  1: { name: '同意', entry: '1', opinion: '同意', done: '申请已同意' },
  '-1': { name: '拒绝', entry: '2', opinion: '拒接', done: '' },
  3: { name: '复议', entry: '3', opinion: '', done: '' },
  2: { name: '撤回', entry: '4', opinion: '取消', done: '申请已取消' },
} as const

export type Decision = keyof typeof decisions

/**
 * Decides an application, and writes that into its history. Handed to somebody next, it stays open. Once it is decided,
 * another try writes the missing entry alone.
 */
export function createDecision(item: Item, decision: Decision) {
  const { entry, opinion: usual, done } = decisions[decision]
  const attempt: Attempt = {}
  let state: 'open' | 'unsure' | 'decided' = 'open'

  return async (opinion = '', next?: Named): Promise<true | null> => {
    if (String(decision) === '3' && !next) return tell('下一审批人不能为空')
    if (state === 'unsure' && await isDone(next)) state = 'decided'
    if (state !== 'decided') {
      const { success, msg, reason } = await req_updateType({
        approvalId: item.id, approverId: next?.id ?? item.approver?.id, finished: next ? undefined : String(decision),
      })
      state = success ? 'decided' : reason === 'refused' ? 'open' : 'unsure'
      // A refusal tells that it is not what the user sees any more.
      changed()
      if (!success) return tell(msg)
    }
    const { success, msg } = await addHistory(attempt, {
      createdBy: item.createdBy.id, approvalType: entry, approvalId: item.id, nextApproverId: next?.id, content: opinion.trim() || usual || undefined,
    })
    changed()
    if (!success) return tell(msg)
    if (done) toast(done)
    return true
  }

  /** An answer may have got lost on its way here. */
  async function isDone(next?: Named): Promise<boolean> {
    const [now] = await rereadItem('Approval', item.id) ?? []
    return !!now && (next ? now.approver?.id === next.id : now.finished === String(decision))
  }

  function changed() {
    recordChanged({ entity: 'Approval', id: item.id, how: 'updated' })
  }
}

/** Tells in the history of an application what became of it. */
export const addHistory = (attempt: Attempt, entry: Record<string, string | undefined>) =>
  // Its author may be stored as somebody else.
  sendOnce(attempt, 'ApprovalHistory', { ...entry, createdBy: undefined }, () => req_ApprovalEntityAdd(entry, 'ApprovalHistory'))

export const hasCosts = ({ kind, type }: Item) => kind === 'Approval' && type === application.cost

/** What a cost application consists of, and nothing for other items; null once the user was told why it did not come. */
export async function loadCosts(item: Item): Promise<CostLine[] | null> {
  if (!hasCosts(item)) return []
  const { success, data, msg } = await req_cost_list(`${all(`approvalId=${quoteLiteral(item.id)}`)} order by createdOn asc`)
  if (!success) return tell(msg)
  return (data?.data ?? []).map(({ expenseItemId = '', itemName = '', itemAmount = '', description = '' }) =>
    ({ id: expenseItemId, name: itemName, amount: itemAmount, description }))
}

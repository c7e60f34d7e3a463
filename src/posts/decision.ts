import { rereadItem } from './feedQuery.ts'
import { addHistory, decisionIn } from './history.ts'
import type { CostLine, Item } from './item.ts'
import { isUnanswered } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { isThere, noticeAt, tellAt } from '@/form/atPage.ts'
import { findOutcome, type Outcome } from '@/form/entryNews.ts'
import { actOn, outdate } from '@/form/lastAct.ts'
import { NewEntry } from '@/form/outbox.ts'
import { type Page, toast } from '@/platform/index.ts'
import { req_updateType } from '@/services/event/items.ts'
import { recordChanged } from '@/utils/changes.ts'
import type { Named } from '@/utils/choosePeople.ts'

/**
 * What can become of an application, by the state that it gets. Who may decide so, and how it reads, is known to `itemButtons.ts`,
 * `ItemCard.vue`, `EntryRow.vue` and `ItemDecision.vue`.
 */
export const decisions = {
  1: { name: '同意', entry: '1', opinion: '同意', done: '申请已同意' },
  '-1': { name: '拒绝', entry: '2', opinion: '拒接', done: '' },
  3: { name: '复议', entry: '3', opinion: '', done: '' },
  2: { name: '撤回', entry: '4', opinion: '取消', done: '申请已取消' },
} as const

export type Decision = keyof typeof decisions

/** What the user has read before they came to the page for decisions. */
export interface DecisionFields {
  seen: { item: Item; costs: readonly CostLine[] }
}

/** Why the signed-in user has nothing to decide about an application. */
export function obstacleTo({ finished, approver }: Item): string | undefined {
  if (finished === '1') return '审批已完成'
  if (approver?.id !== signedInUser()?.userId) return '你没有该项权限'
  return finished === '2' ? '审批已被取消' : undefined
}

/**
 * Decides an application, and writes that into its history. Handed to somebody next, it stays open. Once it is decided,
 * another try writes the missing entry alone. `isAsShown` tells whether the user sees it as it is stored; if not, nothing is decided.
 * Null while there is something left to do, and the user knows what; "elsewhere" when it was made there, which they know, too.
 */
export function createDecision(item: Item, decision: Decision, page?: Page, isAsShown = async (): Promise<boolean> => true) {
  const { name, entry, opinion: usual, done } = decisions[decision]
  let written: NewEntry | undefined
  /** What went out last, unless it was refused. */
  let sent: { next?: Named } | undefined
  /** It was only found later: its user has read that it is looked for. */
  let isLate = false
  let isDecided = false
  let isWritten = false
  const entryOf = (next?: Named) => decisionIn({ approvalId: item.id, approvalType: entry, nextApproverId: next?.id })

  return (opinion = '', next?: Named) => actOn(({ id }) => id === item.id, () => decide(opinion, next))

  async function decide(opinion: string, next?: Named): Promise<true | 'elsewhere' | null> {
    if (String(decision) === '3' && !next) return tellAt(page, '下一审批人不能为空')
    if (!isDecided) {
      const arrived = sent ? await hasArrived(sent.next) : false
      const outcome = arrived === false ? await send(next) : arrived
      if (outcome === 'elsewhere') await noticeAt(page, '申请已在别处处理')
      if (outcome !== true) return outcome
      isDecided = true
    }
    const follower = sent?.next
    const made = { approvalType: entry, approvalId: item.id, nextApproverId: follower?.id }
    written ??= new NewEntry(entryOf(follower), { page })
    isWritten ||= !!await addHistory(
      written, { ...made, createdBy: item.createdBy.id, content: opinion.trim() || usual || undefined }, String(decision) === '2')
    changed()
    // Whoever has left cannot try again.
    if (!isWritten && page?.opened !== false) return null
    if (follower?.id !== next?.id) await noticeAt(page, follower ? `申请之前已经转交${follower.name}` : '申请之前已经处理，没有转交')
    // On other days, the page says enough.
    else if (!done && (isLate || written.isLate) && isThere(page)) toast(`申请已${name}`)
    return true
  }

  async function send(next?: Named): Promise<true | 'elsewhere' | null> {
    if (!await isAsShown()) return null
    const reply = await req_updateType({
      approvalId: item.id, approverId: next?.id ?? item.approver?.id, finished: next ? undefined : String(decision),
    })
    sent = reply.success || isUnanswered(reply) ? { next } : undefined
    if (sent) outdate(item.id)
    // Also after a refusal: the application may have changed since the user saw it.
    changed()
    if (reply.success) return true
    // Looked up at once: a withdrawn application has no button for another try.
    return sent ? findOutcome({ page, name, reply }, () => entryOf(next).list(), () => hasArrived(next)) : tellAt(page, reply.msg)
  }

  /** Whether a decision without an answer counts, or was made elsewhere; null when nobody can say, and the user knows. */
  async function hasArrived(next?: Named): Promise<Outcome> {
    const [found, { success, data: entries, msg }] = await Promise.all([rereadItem('Approval', item.id, page), entryOf(next).list()])
    if (!found) return null
    if (!success) return tellAt(page, msg)
    const [now] = found
    if (!now || now.finished === item.finished && now.approver?.id === item.approver?.id) return false
    const isThis = next ? now.approver?.id === next.id : now.finished === String(decision)
    // The entry of this one is still to be written.
    if (isThis && !entries.length) return isLate = true
    changed()
    return 'elsewhere'
  }

  function changed() {
    recordChanged({ entity: 'Approval', id: item.id, how: 'updated' })
  }
}

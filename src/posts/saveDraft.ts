import type { Draft } from './draft.ts'
import { addHistory } from './decision.ts'
import { draftMistake } from './draftMistake.ts'
import { findSent, isUnsure } from './findSent.ts'
import { application, entityOf } from './item.ts'
import { completeRelated } from './related.ts'
import { changesOf, idFieldOf, itemOf } from './sentItem.ts'
import { copyOf } from './startDraft.ts'
import { audienceOf } from './writing.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { req_cost_list } from '@/services/event/feed.ts'
import {
  comment_addNewModule, comment_modifyTheModule, req_addActivityAndShares, req_ApprovalEntityAdd, req_delActivityRelated,
  req_UpdateFreshEntity,
} from '@/services/event/items.ts'
import { recordChanged } from '@/utils/changes.ts'

/** Saves an item with all that hangs on it; null once the user knows why not. The next try goes on where this one ended. */
export async function saveDraft(draft: Draft): Promise<true | null> {
  const mistake = draftMistake(draft)
  if (mistake) return tell(mistake)
  if (!await findStored(draft)) return null
  await completeRelated(draft)

  const now = Date.now()
  const isNew = !draft.stored
  const sent = copyOf(draft)
  const reply = await (isNew ? add : change)(draft, now)
  draft.unsure = isNew && isUnsure(reply) ? { since: now, draft: sent } : undefined
  if (!reply.success) return tell(reply.msg)

  const id = draft.stored?.id ?? (reply.data as { entityId: string }).entityId
  if (id) draft.stored = { id, draft: sent }
  // A server may say no more than that it was stored: more belongs to an application, which is found as after a lost answer.
  else if (draft.kind === 'Approval') draft.unsure = { since: now, draft: sent }
  const isDone = draft.kind !== 'Approval' || await submit(draft, isNew)
  recordChanged({ entity: entityOf(draft.kind), id: draft.stored?.id, how: draft.edited ? 'updated' : 'created' })
  return isDone
}

const progressOf = ({ kind, progress }: Draft) => kind === 'Fresh' || progress.isOfRecord ? undefined : progress.chosen?.id

function add(draft: Draft, now: number) {
  const [item, audience] = [itemOf(draft, now), audienceOf(draft)]
  return draft.kind === 'Fresh'
    ? req_addActivityAndShares(...audience, item, draft.period)
    : comment_addNewModule(entityOf(draft.kind), ...audience, item, progressOf(draft))
}

function change(draft: Draft, now: number) {
  const [item, audience] = [changesOf(draft, now), audienceOf(draft)]
  return draft.kind === 'Fresh'
    ? req_UpdateFreshEntity(...audience, item, draft.period)
    : comment_modifyTheModule(entityOf(draft.kind), ...audience, item, progressOf(draft))
}

/** An item that arrived without a word is changed from then on, not sent once more. Null while nobody can tell. */
async function findStored(draft: Draft): Promise<true | null> {
  const { unsure, kind } = draft
  if (!unsure) return true
  const { content, freshType, systemTypeCode, accountId, relateId, relatedActivityId } = itemOf(unsure.draft, unsure.since)
  const { success, data, msg } = await findSent(
    entityOf(kind), { content, freshType, systemTypeCode, accountId, relateId, relatedActivityId }, unsure.since)
  if (!success) return tell(msg)
  const [found] = data.data
  if (found) draft.stored = { id: found[idFieldOf(kind)]!, draft: unsure.draft }
  draft.unsure = undefined
  return true
}

/** An application waits for its decision once its costs are there. */
async function submit(draft: Draft, isNew: boolean): Promise<true | null> {
  if (!await findStored(draft)) return null
  const approvalId = draft.stored?.id
  if (!approvalId) return tell('申请没有保存成功，请重试')
  if (draft.type === application.cost && !await saveCosts(draft, approvalId, isNew)) return null
  const { success, msg } = await addHistory(draft.submission, {
    createdBy: signedInUser()?.userId, approvalType: '0', approvalId, content: '提交', nextApproverId: draft.person?.id,
  })
  return success || tell(msg)
}

async function saveCosts({ costs }: Draft, approvalId: string, isNew: boolean): Promise<true | null> {
  const stored = isNew ? null : await req_cost_list(`(approvalId=${quoteLiteral(approvalId)})`)
  if (stored && !stored.success) return tell(stored.msg)
  for (const { expenseItemId = '' } of stored?.data.data ?? []) {
    if (costs.some(({ id }) => id === expenseItemId)) continue
    const { success, msg } = await req_delActivityRelated(expenseItemId)
    if (!success) return tell(msg)
  }
  for (const line of costs.filter(({ id }) => !id)) {
    const { name, amount, description } = line
    const { success, data, msg } = await req_ApprovalEntityAdd(
      { approvalId, itemName: name, itemAmount: amount, description }, 'ExpenseItem')
    if (!success) return tell(msg)
    line.id = data?.entityId ?? ''
  }
  return true
}

import { lacksCosts, saveCosts } from './costs.ts'
import type { Draft, SentDraft } from './draft.ts'
import { readPresent } from './feedQuery.ts'
import { addHistory, decisionIn, submissionOf } from './history.ts'
import { entityOf, type Item } from './item.ts'
import { itemType } from './itemType.ts'
import { loadProgress } from './progress.ts'
import { completeRelated, dropForeign } from './related.ts'
import { changesOf, isStoredIn, itemOf } from './sentItem.ts'
import { copyOf, draftOf } from './startDraft.ts'
import { awaitPlace } from './visitPlace.ts'
import { audienceOf, mistakeIn, toldBy } from './writing.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { isUnanswered, whyNot } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { wholeLetters } from '@/core/wholeLetters.ts'
import { askAt, noticeAt, tellAt } from '@/form/atPage.ts'
import { writtenKind } from '@/form/entryKinds.ts'
import { actOn, outdate } from '@/form/lastAct.ts'
import { mergeEntry } from '@/form/merge.ts'
import { tellLooking } from '@/form/entryNews.ts'
import { checkAt } from '@/form/mistakes.ts'
import { NewEntry } from '@/form/outbox.ts'
import type { Page } from '@/platform/index.ts'
import { comment_addNewModule, comment_modifyTheModule, req_addActivityAndShares, req_UpdateFreshEntity } from '@/services/event/items.ts'
import { recordChanged } from '@/utils/changes.ts'

/** The first reason why a draft cannot be saved yet. */
export function draftMistake(draft: Draft): string | undefined {
  const found = mistakeIn(draft)
  // Nobody waits for an upload to read that something else is missing.
  return draft.text.trim() ? itemType(draft).mistake?.(draft) ?? found : found
}

/**
 * Saves an item with all that hangs on it; null once the user knows why not. The next try goes on where this one ended, unless an
 * application was decided meanwhile: there is nothing left to save then, and the user knows that, too.
 */
export const saveDraft = (draft: Draft) => actOn(
  // Lists may show a new item before its answer comes: until then, it is known by its text.
  ({ id, content }) => draft.stored ? id === draft.stored.id : content === draft.text, () => save(draft))

async function save(draft: Draft): Promise<true | 'decided' | null> {
  // A progress may be required: without its steps, nobody knows.
  if (draft.progress.isUnknown) await loadProgress(draft, !draft.edited)
  for (const name of ['text', 'plan'] as const) draft[name] = wholeLetters(draft[name])
  if (!await checkAt(draft.page, () => draftMistake(draft))) return null
  await Promise.all([completeRelated(draft), awaitPlace(draft)])

  const approver = await (draft.stored ? change : add)(draft)
  if (approver === null) return null
  const outcome = approver === 'decided' ? approver : draft.kind !== 'Approval' || await submit(draft, approver)
  if (outcome) draft.entry?.complete()
  // How far a follow-up has come, its customer has.
  const customer = besides(draft).progress && draft.customer
  recordChanged(
    { entity: entityOf(draft.kind), id: draft.stored?.id || undefined, how: draft.edited ? 'updated' : 'created' },
    ...customer ? [{ entity: 'Account', id: customer.id, how: 'updated' as const }] : [],
  )
  return outcome
}

/** By these values, an item is recognised whose answer got lost: the server keeps them as they were sent. */
function contentOf(draft: Draft): SentDraft {
  const { content, freshType, systemTypeCode, accountId, relateId, relatedActivityId } = itemOf(draft, 0)
  const sent = Object.entries({ content, freshType, systemTypeCode, accountId, relateId, relatedActivityId })
  return {
    draft: copyOf(draft),
    words: draft.text,
    values: Object.fromEntries(sent.flatMap(([name, value]) => value ? [[name, String(value)]] : [])),
    next: draft.costs.length ? '费用明细可能没有保存，请查看并补充' : '',
  }
}

/** What goes out beside the item itself: who is told of it, the progress, who decides it, and what time it reports on. */
const besides = (draft: Draft) => ({
  mentions: toldBy(draft).map(({ id }) => ({ id, name: '' })),
  progress: draft.kind === 'Fresh' || draft.progress.isOfRecord ? undefined : draft.progress.chosen?.id,
  approver: draft.person?.id,
  period: draft.period,
})

/** `add` and `change` answer who is to decide an application, or "decided" when somebody has. */
async function add(draft: Draft): Promise<string | undefined | null> {
  const { kind, person } = draft
  const [entry, content, item, audience] = [draft.entry!, contentOf(draft), itemOf(draft, Date.now()), audienceOf(draft)]
  const { success, msg } = await entry.send(content, () => kind === 'Fresh'
    // Its name may have changed at midnight.
    ? req_addActivityAndShares(...audience, item, draft.period)
    : comment_addNewModule(entityOf(kind), ...audience, item, besides(draft).progress), kind === 'Approval')
  if (!success) return tellAt(draft.page, msg)
  // From now on, the draft changes what it has made.
  draft.stored = { id: entry.id!, draft: entry.content.draft }
  if (!entry.isLate) return person?.id
  // The form in which it was typed first may have stored its costs.
  draft.storedCosts ??= []
  // An application may have been decided before its author learnt that it had arrived.
  return kind === 'Approval' || entry.content !== content ? change(draft) : person?.id
}

async function change(draft: Draft): Promise<string | undefined | null> {
  const { kind, page } = draft
  const { id, sentInVain } = draft.stored!
  if (draft.edited && kind === 'Approval') void (draft.submission ??= new NewEntry(submissionOf(id, false), draft)).begin()
  const present = await readPresent(kind, id, page)
  if (!present) return null
  const stored = draftOf(present)
  // The last change has arrived without an answer: it is the user's own, not a colleague's, so that they can take it back.
  const hasArrived = sentInVain && isStoredIn(stored, { ...sentInVain, stored: draft.stored }, Date.now())
  if (hasArrived) draft.stored = { id, draft: sentInVain }
  if (kind === 'Approval' && present.finished === '1') {
    const lost = [!isStoredIn(stored, draft, Date.now()) && '此后的修改', lacksCosts(draft) && '费用明细'].filter(Boolean).join('和')
    await noticeAt(page, lost ? `申请已经审批完成，${lost}没有保存。如需补充，请先撤回` : '申请已经保存，并已审批完成')
    return 'decided'
  }
  if (kind === 'Approval' && !await mayReopen(present, hasArrived ? undefined : draft.edited, page)) return null
  const { draft: before } = draft.stored!
  const { mentions, progress, approver, period } = mergeEntry(besides(before), besides(draft), besides(stored))
  const [item, audience, sent] = [changesOf(draft, stored, Date.now()), audienceOf({ text: '', mentions }), copyOf(draft)]
  const loss = await dropForeign(item, before, stored, page)
  if (loss === null) return null
  const reply = await (kind === 'Fresh'
    ? req_UpdateFreshEntity(...audience, item, period)
    : comment_modifyTheModule(entityOf(kind), ...audience, item, progress))
  if (isUnanswered(reply)) {
    draft.stored = { id, draft: before, sentInVain: sent }
    recordChanged({ entity: entityOf(kind), id, how: 'updated' })
    tellLooking({ page })
    await answerTo(() => writtenKind(entityOf(kind)).read!(id, ['content']))
    const found = await readPresent(kind, id, page)
    if (!found) return null
    // One that was withdrawn may go out again without any other change.
    const isClosed = kind === 'Approval' && ['2', '-1'].includes(found.finished)
    if (isClosed || !isStoredIn(draftOf(found), { ...sent, stored: draft.stored }, Date.now())) return tellAt(page, `修改没有保存${whyNot(reply)}`)
  } else if (!reply.success) {
    return tellAt(page, reply.msg)
  }
  draft.stored = { id, draft: sent }
  outdate(id)
  if (loss) await noticeAt(page, loss)
  return approver
}

/** An application that is changed waits for its decision again. Its approver may have refused it since its author saw it. */
async function mayReopen({ finished }: Item, seen?: Item, page?: Page): Promise<boolean> {
  return finished !== '-1' || seen?.finished === '-1'
    || !!await askAt(page, () => communalModalBox({ content: '审批人已拒绝此申请，重新提交吗？' }), '审批人已拒绝此申请，没有重新提交')
}

/** An application waits for its decision once its costs are there. */
async function submit(draft: Draft, nextApproverId?: string): Promise<true | null> {
  const approvalId = draft.stored!.id
  if (itemType(draft).hasCosts && !await saveCosts(draft, approvalId)) return null
  const history = { createdBy: signedInUser()?.userId, approvalType: '0', approvalId, content: '提交', nextApproverId }
  // The form in which it was typed first may have submitted it.
  if (draft.entry?.isLate && !draft.submission && (await answerTo(decisionIn(history).list)).data?.length) return true
  const submission = draft.submission ??= new NewEntry(submissionOf(approvalId, !draft.edited), draft)
  // One that was withdrawn is open again by now: its page has no button to submit it.
  return addHistory(submission, history, draft.edited?.finished === '2')
}

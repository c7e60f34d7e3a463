import { quoteLiteral } from '@/core/condition.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { mapReply } from '@/core/request/types.ts'
import { rememberUser } from '@/core/session.ts'
import { askAt, tellAt } from '@/form/atPage.ts'
import { type EntryKind, writtenIds, writtenKind } from '@/form/entryKinds.ts'
import { type NewEntry, sendOnce } from '@/form/outbox.ts'
import { req_GetQueryListViews } from '@/services/event/feed.ts'
import { req_ApprovalEntityAdd } from '@/services/event/items.ts'

/** What became of an application, as its history tells it. */
export interface HistoryEntry {
  approvalId: string
  approvalType: string
  createdBy?: string
  nextApproverId?: string
  content?: string
}

/** Entries are found by their application: the server may name somebody else as their author. */
const among = (approvalId: string) => `approvalId=${quoteLiteral(approvalId)}`

/** `isSingle` for a new application: it was never submitted before, so any submission found is this one. */
export const submissionOf = (approvalId: string, isSingle: boolean): EntryKind =>
  ({ ...writtenKind('ApprovalHistory', among(approvalId)), isSingle })

/** Nobody decides the same twice in a row: if the last entry says the same, it is this one. */
export const decisionIn = ({ approvalId, approvalType, nextApproverId = '' }: HistoryEntry): EntryKind => ({
  entity: 'ApprovalHistory',
  isSingle: true,
  async list() {
    const criteria = `(${among(approvalId)}) order by createdOn desc`
    const reply = await req_GetQueryListViews(criteria, ['approvalType', 'nextApproverId'], undefined, 'ApprovalHistory')
    return mapReply(reply, ({ data: [last] }) =>
      last && String(last.approvalType) === approvalType && (last['nextApproverId-value'] ?? '') === nextApproverId
        ? [{ id: last[writtenIds.ApprovalHistory]! }] : [])
  },
})

/**
 * Null once the user knows why the entry was not written. With `isOnly`, they are asked at once whether to try again, for
 * the page has no button for it afterwards. Whoever has closed the page reads that it may be missing.
 */
export async function addHistory(entry: NewEntry, history: HistoryEntry, isOnly: boolean): Promise<true | null> {
  const { approvalType, nextApproverId = '' } = history
  const isSameUser = rememberUser()
  const { success, msg, reason } = await sendOnce(
    entry, { values: { approvalType, nextApproverId }, words: '审批历史' }, () => req_ApprovalEntityAdd(history, 'ApprovalHistory'))
  if (success || !msg || !isSameUser()) return success || null
  // Whoever reads only that something is missing would start anew.
  const content = `申请已经更新，但${reason === 'refused' ? `审批历史没有保存：${msg}` : msg}`
  if (!isOnly && entry.page?.opened !== false) return tellAt(entry.page, content)
  const again = await askAt(entry.page, () => communalModalBox({ content, confirmText: '再次提交' }), '审批历史可能没有保存')
  return again ? addHistory(entry, history, isOnly) : null
}

import { quoteLiteral } from '@/core/condition.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { mapReply, type ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { type EntryKind, idFields, written } from '@/form/entryKinds.ts'
import { type NewEntry, sendOnce } from '@/form/sendOnce.ts'
import { rememberPage } from '@/platform/index.ts'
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

/** The author of an entry may be stored as somebody else: it is sought by its application. */
const among = (approvalId: string) => `approvalId=${quoteLiteral(approvalId)}`

/** An application can be submitted again at any time. A new one has no history yet. */
export const submissionOf = (approvalId: string, isSingle: boolean): EntryKind =>
  ({ ...written('ApprovalHistory', among(approvalId)), isSingle })

/** Nobody decides the same twice in a row: only the last entry can be this one. */
export const decisionIn = ({ approvalId, approvalType, nextApproverId = '' }: HistoryEntry): EntryKind => ({
  entity: 'ApprovalHistory',
  isSingle: true,
  async list() {
    const criteria = `(${among(approvalId)}) order by createdOn desc`
    const reply = await req_GetQueryListViews(criteria, ['approvalType', 'nextApproverId'], undefined, 'ApprovalHistory')
    return mapReply(reply, ({ data: [last] }) =>
      last && String(last.approvalType) === approvalType && (last['nextApproverId-value'] ?? '') === nextApproverId
        ? [{ id: last[idFields.ApprovalHistory]! }] : [])
  },
})

/**
 * Null once the user knows why the entry was not written. `isOnly` says that no other tap leads here again: then they are
 * asked at once, as whoever has left the page.
 */
export async function addHistory(entry: NewEntry, history: HistoryEntry, isOnly: boolean): Promise<true | null> {
  const { approvalType, nextApproverId = '' } = history
  const isStillHere = rememberPage()
  const { success, msg }: ResponseData = await sendOnce(entry, { values: { approvalType, nextApproverId }, words: '审批历史' }, () =>
    req_ApprovalEntityAdd(history, 'ApprovalHistory'))
  if (success) return true
  // Whoever reads only that something is missing would start anew.
  if (!isOnly && isStillHere()) return tell(msg && `申请已经保存，但${msg}`)
  const again = await communalModalBox({ title: '审批历史没有保存', content: msg, confirmText: '重试' })
  return again ? addHistory(entry, history, isOnly) : null
}

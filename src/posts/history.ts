import { all } from './feedQuery.ts'
import { idFields } from './written.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { mapReply } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { type Attempt, type EntryKind, sendOnce } from '@/form/sendOnce.ts'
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

const submitted = '0'

/** The author of an entry may be stored as somebody else: it is sought by its application. */
async function entriesLike({ approvalId, approvalType, nextApproverId = '' }: HistoryEntry, since = '') {
  const criteria = `${all(`approvalId=${quoteLiteral(approvalId)}`, since && `createdOn>=${quoteLiteral(since)}`)} order by createdOn desc`
  const reply = await req_GetQueryListViews(criteria, ['approvalType', 'nextApproverId', 'createdOn'], undefined, 'ApprovalHistory')
  return mapReply(reply, ({ data }) => data.map(row => ({
    id: row[idFields.ApprovalHistory]!,
    createdOn: row.createdOn,
    isAlike: String(row.approvalType) === approvalType && (row['nextApproverId-value'] ?? '') === nextApproverId,
  })))
}

/** An application can be submitted again at any time. */
const submission: EntryKind<HistoryEntry> = {
  find: async (entry, since) => mapReply(await entriesLike(entry, since), entries => entries.filter(({ isAlike }) => isAlike)),
}

/** Nobody decides the same twice in a row: only the last entry can be this one. */
export const decided: EntryKind<HistoryEntry> = {
  find: async entry => mapReply(await entriesLike(entry), ([last]) => last?.isAlike ? [{ id: last.id }] : []),
}

/**
 * Null once the user knows why the entry was not written. `isOnly` says that no other tap leads here again: then they are
 * asked at once.
 */
export async function addHistory(attempt: Attempt<HistoryEntry>, entry: HistoryEntry, isOnly: boolean): Promise<true | null> {
  const { success, msg } = await sendOnce(
    attempt, entry.approvalType === submitted ? submission : decided, entry, () => req_ApprovalEntityAdd(entry, 'ApprovalHistory'))
  if (success) return true
  if (!isOnly) return tell(msg)
  const again = await communalModalBox({ title: '审批历史没有保存', content: msg, confirmText: '重试' })
  return again ? addHistory(attempt, entry, isOnly) : null
}

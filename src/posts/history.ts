import { written } from './written.ts'
import { type Attempt, sendOnce } from '@/form/sendOnce.ts'
import { req_ApprovalEntityAdd } from '@/services/event/items.ts'

/** What became of an application, as its history tells it. */
export interface HistoryEntry {
  approvalId: string
  approvalType: string
  createdBy?: string
  nextApproverId?: string
  content?: string
}

// Its author may be stored as somebody else.
const kind = written<HistoryEntry>('ApprovalHistory', entry => ({ ...entry, createdBy: undefined }))

export const addHistory = (attempt: Attempt<HistoryEntry>, entry: HistoryEntry) =>
  sendOnce(attempt, kind, entry, () => req_ApprovalEntityAdd(entry, 'ApprovalHistory'))

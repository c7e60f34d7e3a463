import type { FilterGroup } from '@/core/condition.ts'
import type { TodoEntry, TodoGroup } from '@/services/universal/approval.ts'
import type { ListCategory } from '@/services/universal/lists.ts'
import { readJson } from '@/utils/readJson.ts'

/** A part of a to-do list, with the filter that the server gave it. */
export interface TodoClass extends ListCategory {
  id: string
}

export const waitingForMe = 'TO_BE_APPROVED_BY_ME'

const approvalClasses = {
  [waitingForMe]: '待我审批',
  I_HAVE_APPROVED: '我已审批',
  I_INITIATED: '我发起的',
  AGREED: '已完成',
  REJECTED: '已拒绝',
}

/** What a list is divided into; one that is not divided has a single class without a name. */
export function classesOf({ type }: TodoGroup, { filter = '' }: TodoEntry): TodoClass[] {
  if (typeof filter === 'string') return [{ id: '', filterName: '', filter: readFilter(filter) }]
  const names = Object.entries(type === 'Approval' ? approvalClasses : { '': '' })
  const [first] = names[0]!
  return names.map(([id, filterName]) => ({ id, filterName, filter: readFilter(filter[id] || filter[first]) }))
}

const readFilter = (text?: string): FilterGroup => readJson<FilterGroup>(text) ?? { type: 'AND', filters: [] }

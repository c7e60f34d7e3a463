/*
 * Chooses the search fields for a feed by its kind. Creation time and creator are common to all; a
 * Task adds completion time and customer, an Approval just the customer, and Fresh neither.
 */
import type { FeedKind } from '@/posts/item.ts'
import type { SearchField } from '@/services/universal/lists.ts'

const created: SearchField = { name: 'createdOn', label: '创建时间', type: 'datetime', length: 3 }
const creator: SearchField = { name: 'createdBy', label: '创建人', type: 'reference', to: 'User', showRecentRecord: 'userName' }
const completed: SearchField = { name: 'endTime', label: '完成时间', type: 'datetime', length: 3 }
const customer: SearchField = { name: 'accountId', label: '客户', type: 'reference', to: 'Account', showRecentRecord: 'accountName' }

/** What the items of a feed can be narrowed by. */
export const filterFields = (kind: FeedKind): SearchField[] => [
  created, creator,
  ...kind === 'Activity' || kind === 'Task' ? [completed] : [],
  ...kind === 'Fresh' ? [] : [customer],
]

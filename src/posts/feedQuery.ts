import { conditionText } from './conditionText.ts'
import { entityOf, type FeedKind, type Item } from './item.ts'
import { readItem } from './readItem.ts'
import { type FilterCondition, writeCondition } from '@/core/condition.ts'
import { lackingText } from '@/core/request/types.ts'
import { tellAt } from '@/form/atPage.ts'
import type { Page } from '@/platform/index.ts'
import { comment_GetQueryListView } from '@/services/event/feed.ts'
import { pageSize } from '@/utils/pager.ts'

/** A condition text, and the order in which its items come. */
export interface FeedQuery {
  condition: string
  /** The field to sort by, the newest first. Without it, the server's own order counts. */
  order?: string
}

/** Items that meet all of these conditions; empty ones are left out. */
export const all = (...tests: (string | undefined)[]) => tests.filter(Boolean).map(test => `(${test})`).join(' and ')

const searched = (kind: FeedKind) => kind === 'Approval'
  ? ['&accountId', '&contactId', '&createdBy', 'content', '&approverId']
  : ['&accountId', '&contactId', '&principalId', 'content', '&owningUser']

export const keywordTest = (kind: FeedKind, keyword: string) => keyword && writeCondition({
  type: 'OR', filters: searched(kind).map(fieldName => ({ fieldName, operator: 'cl', value: keyword })),
})

export const filterTest = (filters: FilterCondition[]) => conditionText({ type: 'AND', filters })

const idTest = (kind: FeedKind, ...ids: string[]) => writeCondition({
  type: 'OR', filters: ids.map(value => ({ fieldName: kind === 'Approval' ? 'approvalId' : 'activityId', operator: '=', value })),
})

/** Null once the user was told why they did not come; on their `page`, if they are asked for there. */
export async function readItems(
  kind: FeedKind, { condition, order }: FeedQuery, first = 0, id?: string, page?: Page,
): Promise<Item[] | null> {
  const readAt = performance.now()
  const criteria = order ? `${condition} order by ${order} desc` : condition
  const { success, data, msg, isBlank } = await comment_GetQueryListView(entityOf(kind), criteria, id, first, pageSize, Date.now())
  // Without data, a list is empty. About a single item, that says nothing: it may still be there.
  if (!success || id && isBlank) return tellAt(page, success ? lackingText : msg)
  return (data?.data ?? []).map(row => readItem(kind, row, readAt))
}

/** One item as it is now; an empty list when it is gone, or hidden from the user. */
export const rereadItem = (kind: FeedKind, id: string, page?: Page) => readItems(kind, { condition: all(idTest(kind, id)) }, 0, id, page)

/** The same, for whoever is about to change it: null also when it is gone, and the user was told. */
export async function readPresent(kind: FeedKind, id: string, page?: Page): Promise<Item | null> {
  const found = await rereadItem(kind, id, page)
  return found && (found[0] ?? tellAt(page, '内容不存在或已被删除'))
}

/** Those of the items that meet the condition of a list, as they are now. */
export async function readListed(kind: FeedKind, ids: readonly string[], { condition }: FeedQuery): Promise<Item[]> {
  const parts = Array.from({ length: Math.ceil(ids.length / pageSize) }, (_, index) => ids.slice(index * pageSize, (index + 1) * pageSize))
  const found = await Promise.all(parts.map(part => readItems(kind, { condition: all(idTest(kind, ...part), condition) })))
  return found.flatMap(items => items ?? [])
}

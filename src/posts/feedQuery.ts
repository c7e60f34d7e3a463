import { conditionText } from './conditionText.ts'
import { entityOf, type FeedKind, type Item } from './item.ts'
import { readItem } from './readItem.ts'
import { type FilterCondition, writeCondition } from '@/core/condition.ts'
import { lackingText } from '@/core/request/types.ts'
import { tellAt } from '@/form/atPage.ts'
import type { Page } from '@/platform/index.ts'
import { equals } from '@/services/advQuery.ts'
import { comment_GetQueryListView } from '@/services/event/feed.ts'
import { inPages, joinedSize } from '@/utils/pager.ts'

/** A condition text, and the order in which its items come. */
export interface FeedQuery {
  condition: string
  /** The field to sort by, the newest first. Without it, the server's own order counts. */
  order?: string
  /** Asks for these items only. */
  ids?: readonly string[]
  /** The only item that is asked for, by whoever has read it. A notice takes that for their receipt. */
  opened?: string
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

const idTest = (kind: FeedKind, ids: readonly string[]) => writeCondition({
  type: 'OR', filters: ids.map(id => equals(kind === 'Approval' ? 'approvalId' : 'activityId', id)),
})

/** Null once the user was told why they did not come; on their `page`, if they are asked for there. */
export async function readItems(
  kind: FeedKind, { condition, order, ids, opened }: FeedQuery, first = 0, page?: Page,
): Promise<Item[] | null> {
  const readAt = performance.now()
  const test = ids ? all(idTest(kind, ids), condition) : condition
  const criteria = order ? `${test} order by ${order} desc` : test
  const { success, data, msg, isBlank } = await comment_GetQueryListView(entityOf(kind), criteria, opened, first, joinedSize, Date.now())
  // Without data, a list is empty. About items that are asked for without a condition, that says nothing: they may still be there.
  if (!success || ids && !condition && isBlank) return tellAt(page, success ? lackingText : msg)
  return (data?.data ?? []).map(row => readItem(kind, row, readAt))
}

/** One item as it is now; an empty list when it is gone, or hidden from the user. */
export const rereadItem = (kind: FeedKind, id: string, page?: Page) => readItems(kind, { condition: '', ids: [id], opened: id }, 0, page)

/** The same, for whoever is about to change it: null also when it is gone, and the user was told. */
export async function readPresent(kind: FeedKind, id: string, page?: Page): Promise<Item | null> {
  const found = await rereadItem(kind, id, page)
  return found && (found[0] ?? tellAt(page, '内容不存在或已被删除'))
}

/**
 * Those of the items that meet a condition, as they are now; null when some could not be read. `touched` are those with which the user
 * has done something: whoever likes a notice has read it.
 */
export async function rereadItems(
  kind: FeedKind, ids: readonly string[], touched: readonly string[], condition = '',
): Promise<Item[] | null> {
  const opened = ids.length === 1 ? touched.find(id => id === ids[0]) : undefined
  const found = await Promise.all(inPages(ids).map(some => readItems(kind, { condition, ids: some, opened })))
  return found.includes(null) ? null : found.flatMap(items => items ?? [])
}

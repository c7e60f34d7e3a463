import type { Draft } from './draft.ts'
import { all } from './feedQuery.ts'
import type { CostLine, Item } from './item.ts'
import { itemType } from './itemType.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { isUnanswered, lackingText, mapReply, type ResponseData } from '@/core/request/types.ts'
import { noticeAt, tellAt } from '@/form/atPage.ts'
import { tellLooking } from '@/form/entryNews.ts'
import type { Page } from '@/platform/index.ts'
import { req_cost_list } from '@/services/event/feed.ts'
import { req_ApprovalEntityAdd, req_delActivityRelated } from '@/services/event/items.ts'
import { isSame } from '@/utils/joinLists.ts'

/** What a cost application consists of, and nothing for other items; null once the user was told why it did not come. */
export async function loadCosts(item: Item, page?: Page): Promise<CostLine[] | null> {
  if (!itemType(item).hasCosts) return []
  const { success, data, msg } = await readCosts(item.id)
  return success ? data : tellAt(page, msg)
}

async function readCosts(approvalId: string): Promise<ResponseData<CostLine[]>> {
  const reply = await req_cost_list(`${all(`approvalId=${quoteLiteral(approvalId)}`)} order by createdOn asc`)
  return mapReply(reply, ({ data }) => data.map(({ expenseItemId = '', itemName = '', itemAmount = '', description = '' }) =>
    ({ id: expenseItemId, name: itemName, amount: itemAmount, description })))
}

/**
 * Stored lines never change: where the user changed one, new ones replace it and those behind it, which keeps their order.
 * Lines from another phone stay as they are.
 */
export async function saveCosts(draft: Draft, approvalId: string): Promise<true | null> {
  const before = draft.storedCosts ?? []
  const fail = (msg: string) => tellAt(draft.page, `费用明细没有保存：${msg}`)
  const reply = draft.storedCosts && await readCosts(approvalId)
  if (reply && !reply.success) return fail(reply.msg)
  if (reply?.isBlank && before.length) return fail(lackingText)

  const [had, held, there] = [before, draft.costs, reply?.data ?? []].map(byContent) as [Lines, Lines, Lines]
  const mine = [...held.keys()].filter(content => there.has(content) || !had.has(content))
  const firstNew = mine.findIndex(content => !there.has(content))
  const added = new Set(firstNew < 0 ? [] : mine.slice(firstNew))
  /** Of a line that was changed here and elsewhere, both versions stay: only the user can tell which one counts. */
  const isDoubled = [...had.keys()].some(content => !there.has(content) && !held.has(content))
    && [...there.keys()].some(content => !had.has(content) && !held.has(content))
  // Should this end halfway, the next try adds them again.
  draft.storedCosts = [...had].flatMap(([content, line]) => added.has(content) ? [] : line)

  for (const [content, { id }] of there) {
    if (!added.has(content) && (held.has(content) || !had.has(content))) continue
    const { success, msg } = await req_delActivityRelated(id)
    if (!success) return fail(msg)
    draft.storedCosts = draft.storedCosts.filter(line => line.id !== id)
  }
  for (const content of added) {
    const { name, amount, description } = held.get(content)!
    const reply = await req_ApprovalEntityAdd({ approvalId, itemName: name, itemAmount: amount, description }, 'ExpenseItem')
    if (!reply.success && !(isUnanswered(reply) && await hasArrived(content))) return fail(reply.msg)
    draft.storedCosts.push({ id: '', name, amount, description })
  }
  if (isDoubled) await noticeAt(draft.page, '费用明细在别处也修改过，两处的明细都已保留，请核对')
  return true

  /** Whoever has left cannot try again. */
  async function hasArrived(content: string): Promise<boolean> {
    tellLooking(draft)
    const { success, data } = await answerTo(() => readCosts(approvalId))
    return success && byContent(data).has(content)
  }
}

/** Whether some lines are not stored yet as the user sees them. */
export const lacksCosts = ({ costs, storedCosts = [] }: Pick<Draft, 'costs' | 'storedCosts'>) =>
  !isSame([...byContent(costs).keys()], [...byContent(storedCosts).keys()])

type Lines = Map<string, CostLine>

/** Equal lines are told apart by their number. */
function byContent(lines: readonly CostLine[]): Lines {
  const found: Lines = new Map()
  for (const line of lines) {
    const content = JSON.stringify([line.name, Number(line.amount), line.description])
    let number = 1
    while (found.has(`${number} ${content}`)) number++
    found.set(`${number} ${content}`, line)
  }
  return found
}

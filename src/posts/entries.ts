/*
 * Loads what colleagues did with an item and brings it into one shape, `Entry`, whatever list it
 * comes from. Likes, comments, to-dos and history share one general query, described per list in
 * `queries`, and `entryOf` maps their rows. Rewards come from a request of their own, and
 * `rewardsIn` reshapes their fields so that `entryOf` can map them as well. A failed request is
 * told to the user and gives null, while an empty list means that there are no entries.
 */
import type { EntryList, Item } from './item.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { tell } from '@/core/tell.ts'
import type { FieldFile } from '@/fields/control.ts'
import { addressesIn, fileMark, pictureMark, storedFiles } from '@/fields/files.ts'
import { type FeedRow, req_GetQueryListViews } from '@/services/event/feed.ts'
import { type GoldRewards, req_GetGoldRewardList } from '@/services/event/items.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { imgUrl } from '@/utils/tools/addresses.ts'

/** What a colleague did with an item. */
export interface Entry {
  /**
   * For a reward this is only its position in the loaded list, not an id to send to the server.
   */
  id: string
  author: Named & { picture: string }
  createdOn: string
  content: string
  /** The author of the comment that this one answers. */
  answers: string
  /** In gold, where it is a reward. */
  reward?: string
  /** What became of an application: "0" submitted, "1" agreed, "2" refused, "3" to be reconsidered, "4" withdrawn */
  decision: string
  nextApprover: string
  pictures: string[]
  files: FieldFile[]
}

/**
 * How one list is asked for. `idField` must name the field with the row's own id, since `entryOf`
 * reads the entry's id from it.
 */
interface Query {
  entity: string
  idField: string
  /** The field that holds the id of the item. */
  itemField: string
  fields: string[]
  rule?: string
}

const files = ['voiceFileUrl', 'photoFileUrl', 'attachmentFileUrl']

/**
 * A new list in `EntryList` needs an entry here, or the types no longer fit; rewards are exempt
 * because `loadEntries` turns them away before the lookup.
 */
const queries: Record<Exclude<EntryList, 'rewards'>, Query> = {
  likes: { entity: 'MyLike', idField: 'likeId', itemField: 'objectId', fields: ['createdBy', 'createdOn'] },
  comments: {
    entity: 'Comment', idField: 'commentId', itemField: 'objectId',
    fields: ['content', 'createdOn', 'createdBy', 'parentCommentId.createdBy', ...files],
  },
  todos: {
    entity: 'Activity', idField: 'activityId', itemField: 'relatedActivityId',
    fields: ['content', 'createdOn', 'createdBy', 'systemTypeCode', 'relatedActivityId'], rule: '(systemTypeCode {not in (3,4,5,6)})',
  },
  history: {
    entity: 'ApprovalHistory', idField: 'approvalHistoryId', itemField: 'approvalId',
    fields: ['content', 'nextApproverId', 'approvalType', 'createdBy', 'createdOn', ...files],
  },
}

/** The oldest first; null once the user was told why they did not come. */
export async function loadEntries(list: EntryList, itemId: Item['id']): Promise<Entry[] | null> {
  // This has to come first: it also narrows `list` to the keys that `queries` has.
  if (list === 'rewards') return loadRewards(itemId)
  const { entity, idField, itemField, fields, rule } = queries[list]
  // Lists without a rule leave a single test; for to-dos the two are joined with "and".
  const tests = [`(${itemField}=${quoteLiteral(itemId)})`, rule].filter(Boolean)
  const { success, data, msg } = await req_GetQueryListViews(
    `${tests.join(' and ')} order by createdOn asc`, fields, list === 'todos' ? itemId : undefined, entity)
  return success ? data.data.map(row => entryOf(row, idField)) : tell(msg)
}

/**
 * In these rows `createdBy` holds the name to show and `createdBy-value` the id. Fields that a
 * list did not ask for become empty texts or lists, so readers of an entry need not check for
 * them.
 */
const entryOf = (row: FeedRow, idField: string): Entry => ({
  id: row[idField] ?? '',
  author: { id: row['createdBy-value'] ?? '', name: row.createdBy ?? '', picture: imgUrl(row.myAvatar ?? '') },
  createdOn: row.createdOn ?? '',
  content: row.content ?? '',
  answers: row['parentCommentId.createdBy'] ?? '',
  decision: String(row.approvalType ?? ''),
  nextApprover: row.nextApproverId ?? '',
  pictures: addressesIn(row.photoFileUrl ?? '', pictureMark),
  files: storedFiles(fileMark, '', row.attachmentFileUrl ?? ''),
})

async function loadRewards(itemId: string): Promise<Entry[] | null> {
  const { success, data, msg } = await req_GetGoldRewardList(itemId)
  return success ? rewardsIn(data) : tell(msg)
}

export function rewardsIn({ goldRewardList, userHeadImgs }: GoldRewards): Entry[] {
  return goldRewardList.map(({ fields }, index) => {
    // Only the values survive here, so the giver's field is looked up separately for its label,
    // which is the name.
    const row = Object.fromEntries(fields.map(({ fieldName, value }) => [fieldName, value]))
    const giver = fields.find(({ fieldName }) => fieldName === 'createdBy')
    // In a reward, the value of `createdBy` is the id. It is moved to `createdBy-value` and the
    // label takes its place, as `entryOf` expects. The id and author that follow the spread must
    // stay behind it, because they replace what `entryOf` made of them; the picture comes from
    // `userHeadImgs`, found by the giver's id.
    return {
      ...entryOf({ ...row, 'createdBy-value': row.createdBy ?? '', createdBy: giver?.label ?? '' }, 'goldRewardId'),
      id: String(index),
      author: { id: giver?.value ?? '', name: giver?.label ?? '', picture: imgUrl(userHeadImgs[giver?.value ?? ''] ?? '') },
      reward: row.goldValue ?? '0',
    }
  })
}

/*
 * Turns one row of the server into an `Item`. `cellsOf` wraps the row in small readers that answer
 * missing cells with empty values, and `readItem` fills the fields common to all kinds with them.
 * The same readers then go to the `read` of the item's type, whose result is spread last and so
 * replaces common fields of the same name.
 */
import { type FeedKind, type Item, taskType } from './item.ts'
import { itemType } from './itemType.ts'
import { fileMark, pictureMark, storedFiles } from '@/fields/files.ts'
import type { FeedRow } from '@/services/event/feed.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { imgUrl } from '@/utils/tools/addresses.ts'

/** In rows of the server, `name` holds the text to show, and `name-value` the id. */
function cellsOf(row: FeedRow) {
  const text = (name: string) => String(row[name] ?? '')
  // Empty parts are dropped, so later names move up: "甲,,丁" gives two names, not three.
  const names = (name: string) => text(name).split(',').map(each => each.trim()).filter(Boolean)
  return {
    text,
    // Pairs ids and names by position and fills up the shorter list with empty texts. Ids
    // "1,2,3,4" beside "甲,,甲,丁" give 1 甲, 2 甲, 3 丁, and 4 without a name.
    people(name: string): Named[] {
      const [ids, shown] = [names(`${name}-value`), names(name)]
      // Who votes in secret has an id, but no name.
      return Array.from({ length: Math.max(ids.length, shown.length) }, (_, index) => ({ id: ids[index] ?? '', name: shown[index] ?? '' }))
    },
    // The shown text decides: an id without a name gives undefined.
    named: (name: string): Named | undefined => text(name) ? { id: text(`${name}-value`), name: text(name) } : undefined,
  }
}

export type Cells = ReturnType<typeof cellsOf>

/**
 * `readAt` counts milliseconds on the page's own clock, so it can't be compared with `Date.now()`.
 */
export function readItem(kind: FeedKind, row: FeedRow, readAt = performance.now()): Item {
  const cells = cellsOf(row)
  const { text, named } = cells
  const portrait = (name: string) => imgUrl(text(name))
  const type = text(kind === 'Fresh' ? 'freshType' : 'systemTypeCode')
  // Looked up by the kind of the feed: a task is still an "Activity" here and becomes "Task" only
  // in the result.
  const { name, read } = itemType({ kind, type })
  const [longitude = '', latitude = ''] = text('locationData').split(',')
  const relatedContent = text('relateRecordContent')

  // An empty count becomes 0, since `Number('')` is 0. A related record needs only its text or its
  // id; "销售订单:::XS001" is named "销售订单-XS001", while `content` keeps the text as it came.
  return {
    kind: kind === 'Activity' && type === taskType ? 'Task' : kind,
    id: text(kind === 'Approval' ? 'approvalId' : 'activityId'),
    readAt,
    type,
    typeName: name ?? text('systemTypeCode-label'),
    owner: { id: text('owningUser-value'), name: text('owningUser'), picture: portrait('myAvatar') },
    createdBy: { id: text('createdBy-value'), name: text('createdBy') },
    createdOn: text('createdOn'),
    content: text('content'),
    plan: '',
    pictures: storedFiles(pictureMark, '', text('photoFileUrl')),
    files: storedFiles(fileMark, '', text('attachmentFileUrl'), text('attachmentFileSizes')),
    tags: text('tags'),
    place: text('location') ? { address: text('location'), longitude, latitude } : undefined,
    customer: named('accountId'),
    contact: named('contactId'),
    related: relatedContent || text('relateId-value')
      ? { id: text('relateId-value'), name: relatedContent.replaceAll(':::', '-'), content: relatedContent }
      : undefined,
    quoted: text('relatedActivityId.createdBy-value') ? {
      id: text('relatedActivityId-value'),
      author: {
        id: text('relatedActivityId.createdBy-value'), name: text('relatedActivityId.createdBy'),
        picture: portrait('relatedActivityId.myAvatar'),
      },
      createdOn: text('relatedActivityId.createdOn'),
      content: text('relatedActivityId.content'),
    } : undefined,
    sharedWith: idsIn(text('sharingAtId')),
    counts: {
      likes: Number(text('likeCount')),
      rewards: Number(text('goldRewardCount')),
      comments: Number(text('commentCount')),
      todos: Number(text('todoCount')),
      history: Number(text('historyCount')),
    },
    like: Number(text('myLikeFlag')) ? text('myLikeId') : '',
    finished: text('finished'),
    beginTime: text('beginTime'),
    endTime: text('endTime'),

    principal: named('principalId'),
    progress: named('trackProgress'),
    relatedProgress: text('relateEntityTrackProgressConfig') || undefined,

    approver: named('approverId'),
    hours: text('approvalHours'),
    amount: text('approvalAmount'),
    city: text('travelCity'),
    ...read?.(cells),
  }
}

/** Out of "{027-1=陈思远, 030-2=销售中心}". */
const idsIn = (sharing: string) =>
  sharing.slice(1, -1).split(',').map(each => each.split('=')[0]!.trim()).filter(Boolean)

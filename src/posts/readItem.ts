import { type FeedKind, type Item, post, taskType, type Vote, type VoteOption } from './item.ts'
import { signedInUser } from '@/core/session.ts'
import { fileMark, pictureMark, storedFiles } from '@/fields/files.ts'
import type { FeedRow } from '@/services/event/feed.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { readJson } from '@/utils/readJson.ts'
import { imgUrl } from '@/utils/tools/addresses.ts'

/** The names of types that the server gives no name; all others come with one. */
const typeNames: Partial<Record<FeedKind, Record<string, string>>> = {
  Fresh: { 0: '分享', 1: '问答', 2: '投票', 3: '公告', 4: '周报', 5: '月报', 6: '日报' },
  Approval: { 1: '普通申请', 2: '请假申请', 3: '加班申请', 4: '出差申请', 5: '费用申请', 6: '报价申请', 7: '合同申请' },
}

const reports: string[] = [post.week, post.month, post.day]

/** An item out of a row of the server, which has shown texts under the names of fields, and ids beside them. */
export function readItem(kind: FeedKind, row: FeedRow): Item {
  const text = (name: string) => String(row[name] ?? '')
  const names = (name: string) => text(name).split(',').map(each => each.trim()).filter(Boolean)
  const people = (name: string): Named[] => {
    const [ids, shown] = [names(`${name}-value`), names(name)]
    // Of those who vote in secret, there is no name.
    return Array.from({ length: Math.max(ids.length, shown.length) }, (_, index) => ({ id: ids[index] ?? '', name: shown[index] ?? '' }))
  }
  const named = (name: string): Named | undefined =>
    text(name) ? { id: text(`${name}-value`), name: text(name) } : undefined
  const portrait = (name: string) => imgUrl(text(name))
  const isPost = kind === 'Fresh'
  const type = text(isPost ? 'freshType' : 'systemTypeCode')
  const [longitude = '', latitude = ''] = text('locationData').split(',')
  const relatedContent = text('relateRecordContent')

  return {
    kind: kind === 'Activity' && type === taskType ? 'Task' : kind,
    id: text(kind === 'Approval' ? 'approvalId' : 'activityId'),
    type,
    typeName: typeNames[kind]?.[type] ?? text('systemTypeCode-label'),
    owner: { id: text('owningUser-value'), name: text('owningUser'), picture: portrait('myAvatar') },
    createdBy: { id: text('createdBy-value'), name: text('createdBy') },
    createdOn: text('createdOn'),
    ...isPost && reports.includes(type) ? readReport(text('content')) : { content: text('content'), plan: '' },
    pictures: storedFiles(pictureMark, '', text('photoFileUrl')),
    files: storedFiles(fileMark, '', text('attachmentFileUrl'), text('attachmentFileSizes')),
    tags: text('tags'),
    place: text('location') ? { address: text('location'), longitude, latitude } : undefined,
    customer: named('accountId'),
    contact: text('contactId'),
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

    question: isPost && type === post.question
      ? { reward: text('askRewardValue'), asked: people('askUserAndUnit') }
      : undefined,
    vote: isPost && type === post.vote ? readVote() : undefined,
    notice: isPost && type === post.notice ? {
      deadline: text('noticeDeadline'),
      duration: text('noticeDeadlineSel'),
      range: people('noticeUserAndUnit'),
      receivers: people('noticeReceiptUserAndUnit'),
      readers: people('noticeReadUserAndUnit'),
    } : undefined,
    report: isPost && reports.includes(type) ? {
      start: text('reportStartTime').slice(0, 10),
      end: text('reportEndTime').slice(0, 10),
      reviewer: named('reportApprover'),
      isReviewed: text('reportStatus') !== '0',
    } : undefined,

    principal: named('principalId'),
    progress: named('trackProgress'),
    relatedProgress: text('relateEntityTrackProgressConfig') || undefined,

    approver: named('approverId'),
    hours: text('approvalHours'),
    amount: text('approvalAmount'),
    city: text('travelCity'),
  }

  function readVote(): Vote {
    const voted = people('voteSuccessUserAndUnit')
    return {
      options: readJson<VoteOption[]>(text('voteOptions')) ?? [],
      type: text('voteType'),
      limit: text('voteMultLimit'),
      isAnonymous: text('votePrivate') === '1',
      deadline: text('voteDeadline'),
      voters: people('voteUserAndUnit'),
      voted,
      hasVoted: voted.some(({ id }) => id === signedInUser()?.userId),
    }
  }
}

/** Its two texts; what cannot be read as such is shown as it is. */
function readReport(text: string): Pick<Item, 'content' | 'plan'> {
  const { sumUp = '', plan = '' } = readJson<{ sumUp?: string; plan?: string }>(text) ?? { sumUp: text }
  return { content: sumUp, plan }
}

/** Out of "{027-1=陈思远, 030-2=销售中心}". */
const idsIn = (sharing: string) =>
  sharing.slice(1, -1).split(',').map(each => each.split('=')[0]!.trim()).filter(Boolean)

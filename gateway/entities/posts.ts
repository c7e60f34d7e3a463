/*
 * Defines posts with the comments, likes and rewards about them, and the expense items and history
 * entries that belong to approvals. `writePosts` makes the posts, and the makers of the other
 * entities read these or the approvals back through `make.rows`, hanging their own rows on the ids
 * found there. `colleagues` chooses the authors of comments, likes and rewards among staff who are
 * not disabled. Two guards throw `Refusal` when somebody may not touch an application's items or
 * decide on it.
 */
import { Refusal } from '../call.ts'
import {
  attachment, datetime, define, int, location, money, multi, people, picklist, picture, reference, text, textarea,
} from '../engine/model.ts'
import type { Maker } from '../engine/maker.ts'
import { stored, type Values } from '../engine/values.ts'
import { everybody } from '../organisation/people.ts'
import { tags } from './followUps.ts'

/** The kinds of posts by their codes. */
export const postKinds = { 0: '分享', 1: '问答', 2: '投票', 3: '公告', 4: '周报', 5: '月报', 6: '日报' }

/** Whoever reads an item may say something about it, and take that back. */
const remarks = { clerk: { sees: 'own', may: ['create', 'delete'] } } as const

/**
 * The same three field objects are spread into the forms of posts, comments and approval history,
 * so changing one of them in place would show in all three.
 */
const files = [picture('photoFileUrl', '图片'), attachment('attachmentFileUrl', '附件'), text('voiceFileUrl', '语音')]

/**
 * The `records` functions must not run while this array is being built. `writePosts` and
 * `writeComments` are hoisted, but `ownedBy`, `shares`, `day` and `remarksOnPosts` are constants
 * further down, and reading them too early throws a ReferenceError.
 */
export const posts = [
  define({
    name: 'Fresh',
    label: '动态',
    code: '010',
    id: 'activityId',
    nameField: 'content',
    seenBy: 'sharedWith askUserAndUnit voteUserAndUnit noticeUserAndUnit noticeReceiptUserAndUnit reportApprover',
    isPersonal: true,
    setting: { isUseComment: true },
    form: {
      动态信息: [
        picklist('freshType', '动态类型', Object.entries(postKinds).map(([code, name]) => `${code}:${name}`), { req: true }),
        textarea('content', '内容', { req: true }),
        multi('tags', '标签', tags),
        location('location', '位置'),
        text('locationData', '坐标'),
        ...files,
      ],
    },
    unseen: [
      picklist('systemTypeCode', '类型', ['6:动态']),
      picklist('finished', '完成状态', ['0:未完成', '1:已完成']),
      people('sharedWith', '提醒'),
      // Keywords are looked for in what all items have.
      text('accountId', '客户'), text('contactId', '联系人'), text('principalId', '执行人'),
      datetime('beginTime', '开始时间'), datetime('endTime', '结束时间'), datetime('deadline', '截止时间'), datetime('reminderTime', '提醒时间'),
      text('reminderMinutes', '提前提醒'),
      people('askUserAndUnit', '回答用户'), int('askRewardValue', '赏金'), people('askRewardUser', '获赏用户'),
      text('voteOptions', '投票选项'), picklist('voteType', '投票类型', ['0:单选', '1:多选', '2:无限制']), int('voteMultLimit', '投票上限'),
      picklist('votePrivate', '投票隐私', ['0:公开', '1:匿名']), datetime('voteDeadline', '投票截止'),
      people('voteUserAndUnit', '投票范围'), people('voteSuccessUserAndUnit', '已投票'),
      people('noticeUserAndUnit', '公告范围'), picklist('noticeIsReceipt', '回执', ['0:否', '1:是']),
      people('noticeReceiptUserAndUnit', '回执范围'), people('noticeReadUserAndUnit', '已回执'),
      datetime('noticeDeadline', '公告截止'), text('noticeDeadlineSel', '公告时间'),
      people('reportApprover', '批阅人'), picklist('reportStatus', '批阅状态', ['0:未点评', '1:已点评']),
      datetime('reportStartTime', '开始日期', { length: 3 }), datetime('reportEndTime', '结束日期', { length: 3 }),
      text('reportTimeSel', '报告周期'),
    ],
    columns: 'content freshType createdBy createdOn',
    search: 'content',
    rights: { clerk: { sees: 'own', may: ['create', 'update', 'delete'] } },
    records: writePosts,
  }),
  define({
    name: 'Comment',
    label: '评论',
    code: '011',
    id: 'commentId',
    nameField: 'content',
    about: 'objectId',
    isPersonal: true,
    form: { 评论: [text('objectId', '评论对象'), textarea('content', '内容'), text('parentCommentId', '回复'), ...files] },
    columns: 'content createdBy createdOn',
    search: 'content',
    rights: remarks,
    records: writeComments,
  }),
  define({
    name: 'MyLike',
    label: '点赞',
    code: '013',
    id: 'likeId',
    nameField: 'objectId',
    about: 'objectId',
    isPersonal: true,
    form: { 点赞: [text('objectId', '点赞对象'), int('flag', '点赞')] },
    columns: 'createdBy createdOn',
    search: 'objectId',
    rights: remarks,
    // The number of likes goes round 0, 1, 2, 3 with the position of the post: post 4 gets none,
    // post 7 gets three, from the staff at 21, 22 and 23 modulo their number. `colleagues` names
    // nobody twice, so nobody likes a post twice.
    records: make => make.rows('Fresh').flatMap(({ activityId }, index) => colleagues(make, index % 4, index)
      .map(({ userId, businessUnitId }) => ({ ...ownedBy(userId!, businessUnitId!), objectId: activityId!, flag: '1' }))),
  }),
  define({
    name: 'GoldReward',
    label: '打赏',
    code: '014',
    id: 'goldRewardId',
    nameField: 'content',
    about: 'activityId',
    isPersonal: true,
    form: { 打赏: [text('activityId', '打赏对象'), int('goldValue', '金币'), textarea('content', '理由')] },
    columns: 'goldValue content createdBy createdOn',
    search: 'content',
    rights: remarks,
    // Rewards go to the posts at 1, 10, 19 and so on. The second `index` counts the filtered posts
    // from 0, so the givers start at staff 0, 3, 6 instead of following the position of the post.
    records: make => make.rows('Fresh').filter((_, index) => index % 9 === 1).map(({ activityId }, index) => {
      // There is a first colleague whenever there are posts, since `writePosts` writes none with
      // fewer than two active staff.
      const { userId, businessUnitId } = colleagues(make, 1, index)[0]!
      return { ...ownedBy(userId!, businessUnitId!), activityId: activityId!, goldValue: '20', content: '写得很实用，谢谢分享' }
    }),
  }),
  define({
    name: 'ExpenseItem',
    label: '费用明细',
    code: '015',
    id: 'expenseItemId',
    nameField: 'itemName',
    about: 'approvalId',
    // Throws to turn a change down. Expense items may be changed by the owner of the application
    // they are about, and while it is not completed.
    guard: ({ user, about }) => {
      // An application that cannot be found has no owner to match, so it is refused here as well.
      // The next check relies on this and reads `about` without a question mark.
      if (about?.owningUser !== user.userId) throw new Refusal('不能操作别人的申请')
      // Just '1' closes the items. A refused application has '-1', as `historyOf` reads it, and
      // its items can still be adjusted.
      if (about.finished === '1') throw new Refusal('审批已完成')
    },
    form: {
      费用明细: [
        text('approvalId', '申请', { req: true }), text('itemName', '项目', { req: true }), money('itemAmount', '金额', { req: true }),
        textarea('description', '说明', { req: true }),
      ],
    },
    columns: 'itemName itemAmount description',
    search: 'itemName',
    rights: remarks,
    // Applications with `systemTypeCode` '5' get two items, 486.00 and 398.00, together 884.00.
    // The items take the owner of the application, in keeping with the guard above.
    records: make => make.rows('Approval').filter(({ systemTypeCode }) => systemTypeCode === '5').flatMap(({ approvalId, owningUser }) => [
      { approvalId: approvalId!, owningUser: owningUser!, itemName: '高铁票', itemAmount: '486.00', description: '杭州往返上海' },
      { approvalId: approvalId!, owningUser: owningUser!, itemName: '客户餐费', itemAmount: '398.00', description: '与客户采购部共进午餐' },
    ]),
  }),
  define({
    name: 'ApprovalHistory',
    label: '审批历史',
    code: '016',
    id: 'approvalHistoryId',
    nameField: 'content',
    about: 'approvalId',
    // Keeps applicants from deciding on their own application.
    guard: ({ user, about, changed }) => {
      // The codes 1, 2 and 3 (同意, 拒绝, 复议) are closed to the applicant, while 0 (提交) and 4 (取消)
      // stay open, because those are the applicant's own steps.
      if (about?.owningUser === user.userId && ['1', '2', '3'].includes(changed.approvalType!)) throw new Refusal('不能审批自己的申请')
    },
    form: {
      审批历史: [
        text('approvalId', '申请', { req: true }), picklist('approvalType', '操作', ['0:提交', '1:同意', '2:拒绝', '3:复议', '4:取消']),
        textarea('content', '意见'), reference('nextApproverId', '下一审批人', 'User', { readOnly: true }), ...files,
      ],
    },
    columns: 'content approvalType createdBy createdOn',
    search: 'content',
    rights: remarks,
    // One or two rows per application, the submission ahead of the decision.
    records: make => make.rows('Approval').flatMap(historyOf),
  }),
]

/**
 * Sets person and unit together, so callers should take both from the same user row, or the unit
 * would not be that of the owner.
 */
const ownedBy = (userId: string, businessUnitId: string): Values => ({ owningUser: userId, owningBusinessUnit: businessUnitId })

/** So many of the staff, beginning at one of them. */
function colleagues(make: Maker, count: number, from: number): Values[] {
  // Compares with the string '0', so a user without a value in `isDisabled` is left out too.
  const staff = make.rows('User').filter(({ isDisabled }) => isDisabled === '0')
  // Starts at three times `from` and wraps round the end: with 7 staff, `count` 2 and `from` 2
  // give positions 6 and 0. Capping the count at the number of staff keeps anybody from appearing
  // twice.
  return staff.length ? Array.from({ length: Math.min(count, staff.length) }, (_, index) => staff[(from * 3 + index) % staff.length]!) : []
}

/** What an application went through so far. */
function historyOf({ approvalId, finished, owningUser, approverId, createdOn }: Values): Values[] {
  // The first entry belongs to the applicant and names the approver as the next one to act.
  const submitted = {
    approvalId: approvalId!, owningUser: owningUser!, createdOn: createdOn!, approvalType: '0', content: '提交', nextApproverId: approverId!,
  }
  // Keyed by the `finished` value of the application: '1' leads to an approval, '-1' to a refusal.
  // The codes in `approvalType` are a different set, so '-1' turns into '2'.
  const decisions: Record<string, Values> = { 1: { approvalType: '1', content: '同意' }, '-1': { approvalType: '2', content: '预算不足，请调整后再提' } }
  // Another value, such as '0' for an application still open, finds nothing and leaves the
  // submission as the whole history.
  const decision = decisions[finished!]
  // The decision belongs to the approver. It carries the same `createdOn` as the submission, so
  // the order in the array is what puts the submission first.
  return decision
    ? [submitted, { approvalId: approvalId!, owningUser: approverId!, createdOn: createdOn!, ...decision }]
    : [submitted]
}

/**
 * `writeComments` picks with a literal `% 5`, so the length of this list and that number have to
 * change together.
 */
const remarksOnPosts = ['收到，辛苦了！', '这个方法不错，我们组也试试。', '数据很清楚，建议补充同比。', '明天例会上一起讨论。', '已转发给售后同事。']

/**
 * Comments hang on posts, follow-ups and applications alike, since `objectId` holds a plain id of
 * whichever of them.
 */
function writeComments(make: Maker): Values[] {
  // One joined list, so the positions run on from the posts into the first 40 activities and then
  // the first 10 approvals.
  const objects = [
    ...make.rows('Fresh').map(({ activityId }) => activityId!),
    ...make.rows('Activity').slice(0, 40).map(({ activityId }) => activityId!),
    ...make.rows('Approval').slice(0, 10).map(({ approvalId }) => approvalId!),
  ]
  // Object 5 gets 5 % 3 = 2 comments, by the staff from 7 * 3 = 21 on, with remarks 0 and 1.
  // Objects at multiples of three get none. Adding `position` gives two comments on the same
  // object different words.
  return objects.flatMap((objectId, index) => colleagues(make, index % 3, index + 2).map(({ userId, businessUnitId }, position) => ({
    ...ownedBy(userId!, businessUnitId!), objectId, content: remarksOnPosts[(index + position) % 5]!, createdOn: make.moment(0),
  })))
}

const day = 24 * 60 * 60_000
/**
 * Positive days lie ahead and negative ones back, the other way round from `make.moment`, where
 * larger numbers are older. `dayAt(-6)` to `dayAt(0)` thus spans the seven days of a weekly
 * report.
 */
const dayAt = (days: number) => stored(new Date(Date.now() + days * day), 3)
/**
 * Takes fractions: 2.8 days are 67.2 hours. The result hangs on the clock at the moment of the
 * call, so deadlines move along with the time at which the posts are written.
 */
const momentAt = (days: number) => stored(new Date(Date.now() + days * day), 5)

/**
 * Keyed by organisation id. `writePosts` reads `shares[make.oid]` without a fallback, so an
 * organisation that gets posts needs an entry here with at least one text.
 */
const shares: Record<string, string[]> = {
  1001: [
    '今天拜访了三家老客户，备件需求集中在触摸屏和伺服驱动，已整理成清单放进知识库，大家报价前可以先看看。',
    '华东区本月第一单！感谢技术服务部连夜调试，客户验收一次通过。',
    '展会资料已更新，含新款变频器的选型表和安装示意图，需要的同事自取。',
    '提醒一下：年底前签收的订单请尽快补齐签收单照片，方便财务对账。',
  ],
  1002: ['新到的明前龙井已上架，门店可以安排试饮。', '周末品鉴会来了二十多位客人，现场成交六单。'],
}

/** A post of each kind in turn, the newest first; some are by the clerk, and most are for everybody. */
function writePosts(make: Maker): Values[] {
  // Disabled users write no posts, and they are not asked, polled or notified either.
  const staff = make.rows('User').filter(({ isDisabled }) => isDisabled === '0')
  // The first two active users take these parts by position, so the order of the `User` rows
  // decides who approves the reports and who writes them.
  const [manager, clerk] = staff
  // Reports need an author and a different approver. With fewer than two active users there are no
  // posts, and therefore no likes or rewards.
  if (!manager || !clerk) return []
  // At most eight people. Votes take the ids at 2 to 4 as those who voted: three people, matching
  // the option counts 2 + 1 + 0.
  const ids = staff.slice(0, 8).map(({ userId }) => userId!)
  // The position in this array picks the kind, not the code in `freshType`: position 1 is a vote
  // with code '2'. `index` is that of the post in the whole list. As there are seven kinds, an odd
  // number, `index % 2` alternates between successive posts of one kind. Vote deadlines fall with
  // age: post 1 has 2.8 days left, post 15 ends now, post 22 ended 1.4 days ago.
  const kinds: ((index: number) => Values)[] = [
    index => ({
      freshType: '0', content: shares[make.oid]![index % shares[make.oid]!.length]!,
      photoFileUrl: index % 2 ? '' : `shop/${index}.svg|||shop/${index + 5}.svg|||shop/${index + 9}.svg`,
    }),
    index => ({
      freshType: '2', content: index % 2 ? '部门团建去哪里？' : '年会安排在哪一天比较合适？', voteType: index % 2 ? '1' : '0', voteMultLimit: '2',
      votePrivate: index % 2 ? '1' : '0', voteDeadline: momentAt(3 - index / 5), voteUserAndUnit: ids.join(), voteSuccessUserAndUnit: ids.slice(2, 5).join(),
      voteOptions: JSON.stringify((index % 2 ? ['西溪湿地', '莫干山', '千岛湖'] : ['周五晚上', '周六中午', '周六晚上'])
        .map((content, at) => ({ id: String(at), content, count: [2, 1, 0][at], percent: '', plac: `选项${at + 1}` }))),
    }),
    () => ({
      freshType: '1', content: '客户想把旧设备接入新的监控平台，哪位同事做过类似的改造？', askUserAndUnit: ids.slice(0, 3).join(), askRewardValue: '50',
    }),
    () => ({
      freshType: '3', content: '元旦放假安排：1月1日至1月3日放假，1月4日正常上班。值班表见附件，请相关同事提前做好交接。',
      noticeUserAndUnit: ids.join(), noticeIsReceipt: '1', noticeReceiptUserAndUnit: ids.join(), noticeReadUserAndUnit: ids.slice(3, 6).join(),
      noticeDeadline: momentAt(7), noticeDeadlineSel: '7', attachmentFileUrl: 'document/元旦值班表.pdf',
    }),
    () => report('4', '完成华东区五家重点客户回访，新增意向订单两笔，合计约18万元。', '跟进两笔意向订单的技术方案，安排样机演示。', dayAt(-6), dayAt(0)),
    () => report('6', '上午整理报价单，下午到客户现场确认安装尺寸。', '把安装图发给技术服务部。', dayAt(0), dayAt(0)),
    () => report('5', '本月签约12单，回款率93%。主要差距在华南区新客户开发。', '联合市场部做两场线上产品介绍会。', dayAt(-29), dayAt(0)),
  ]

  // Reports keep plan and summary as JSON in `content`, where the other kinds have plain text, so
  // readers must look at `freshType` first. The `!` on `manager` is needed because the earlier
  // check does not narrow the type inside a hoisted function.
  function report(freshType: string, sumUp: string, plan: string, reportStartTime: string, reportEndTime: string): Values {
    return {
      freshType, content: JSON.stringify({ plan, sumUp }), reportStartTime, reportEndTime, reportStatus: '0', reportApprover: manager!.userId!,
    }
  }

  // 49 asks for seven rounds of the seven kinds.
  return make.list(49, index => {
    const values = kinds[index % kinds.length]!(index)
    // `||` binds tighter than `?:`, so reports and the posts at 4, 9, 14 and so on go to the
    // clerk. Reports must, as the manager is their approver. Post 3 goes to the staff member at 6
    // modulo their number.
    const owner = values.reportApprover || index % 5 === 4 ? clerk : staff[(index * 2) % staff.length]!
    // `values` is spread last, so a kind could override these defaults; none does so now. At 0.7
    // days apart, post 10 is a week old.
    return {
      ...ownedBy(owner.userId!, owner.businessUnitId!),
      systemTypeCode: '6', finished: '1', sharedWith: everybody, createdOn: make.moment(index * 0.7), ...values,
    }
  })
}

/*
 * Describes follow-ups and applications, which share most of their fields, and makes sample rows
 * for both. Rows come from two sources: a fixed set between the first two users, and topics that
 * withTopics derives from orders and companies and each entity turns into its own kind of row.
 * What is written to an application passes through guardApplication, which tells its writer from
 * its approver.
 */
import { Refusal } from '../call.ts'
import {
  attachment, datetime, decimal, define, location, money, multi, people, picklist, picture, reference, text, textarea, type Writing,
} from '../engine/model.ts'
import type { Maker } from '../engine/maker.ts'
import type { Values } from '../engine/values.ts'

/** The kinds of follow-ups and applications by their type codes; tasks are follow-ups too. */
export const followUpKinds = { 1: '电话沟通', 2: '拜访', 7: '微信沟通', 8: '邮件往来' }
export const applicationKinds = {
  1: '普通申请', 2: '请假申请', 3: '加班申请', 4: '出差申请', 5: '费用申请', 6: '报价申请', 7: '合同申请',
}
/**
 * Writes the code in front of each name, as in 7:微信沟通, because the codes have gaps and a plain
 * list would be counted from one.
 */
const optionsOf = (kinds: object) => Object.entries(kinds).map(([code, name]) => `${code}:${name}`)

export const tags = ['重要', '紧急', '待确认']

/** What both have besides their own fields. */
const item = [
  textarea('content', '内容', { req: true }),
  reference('accountId', '客户', 'Account'),
  reference('contactId', '联系人', 'Contact'),
  text('relateId', '关联记录', { relates: true }),
  text('relateRecordContent', '关联内容'),
  datetime('beginTime', '开始时间'),
  datetime('endTime', '结束时间'),
  multi('tags', '标签', tags),
  picklist('isPrivate', '私密', ['0:否', '1:是']),
  location('location', '位置'),
  picture('photoFileUrl', '图片'),
  attachment('attachmentFileUrl', '附件'),
]

/** What only feeds show. */
const unseen = [
  people('sharedWith', '提醒'), text('locationData', '坐标'), text('voiceFileUrl', '语音'),
]

const rights = { clerk: { sees: 'own', may: ['create', 'update', 'delete'] } } as const

/** What was talked about in each company. */
const talks: Record<string, string[]> = {
  1001: [
    '客户确认了交货时间，要求随货附检测报告。', '对方反馈样机运行稳定，准备追加一批。', '约定下周二上门演示新款触摸屏。',
    '询问了备件价格，已发送报价单。', '采购反映竞品报价更低，需要申请折扣。', '完成现场安装，客户已签收。',
  ],
  1002: [
    '客户确认了交货时间，要求配好手提袋。', '试饮后很满意，准备追加一批。', '约定下周二到店品鉴新茶。',
    '询问了礼盒价格，已发送报价单。', '对方说别家报价更低，需要申请折扣。', '货已送到，客户已签收。',
  ],
}

/**
 * Tasks, code 4, are added to the options here and not to followUpKinds, since the sample rows
 * draw their kind from that object and would otherwise turn talks into tasks.
 */
export const followUps = [
  define({
    name: 'Activity',
    label: '跟进',
    code: '008',
    id: 'activityId',
    nameField: 'content',
    form: {
      跟进信息: [
        picklist('systemTypeCode', '跟进方式', [...optionsOf(followUpKinds), '4:任务'], { req: true }),
        ...item,
        picklist('finished', '完成状态', ['0:未完成', '1:已完成']),
        picklist('trackProgress', '跟进进度', ['初步接触', '需求确认', '方案报价', '合同签订', '售后服务']),
        reference('principalId', '执行人', 'User'),
        reference('relatedActivityId', '引用跟进', 'Activity'),
      ],
    },
    unseen: [...unseen, datetime('reminderTime', '提醒时间'), text('reminderMinutes', '提前提醒'), text('relateEntityTrackProgress', '关联进度')],
    seenBy: 'sharedWith principalId',
    setting: { isUseComment: true },
    columns: 'content systemTypeCode accountId finished createdBy createdOn',
    search: 'content',
    rights,
    // Topics of companies carry no createdOn, so their end time falls back to one within the last
    // 90 days; the cut at 16 characters leaves date, hour and minute. The talks are looked up by
    // company id, so a company without an entry there throws, and each entry needs six texts.
    records: make => [...openTasks(make), ...withTopics(make, (topic, index) => ({
      ...topic,
      systemTypeCode: make.one(Object.keys(followUpKinds)),
      content: talks[make.oid]![index % 6]!,
      finished: '1',
      endTime: (topic.createdOn ?? make.moment(index % 90)).slice(0, 16),
      trackProgress: make.option(5),
      photoFileUrl: index % 3 ? '' : `shop/${index}.svg|||shop/${index + 7}.svg`,
    }))],
  }),
  define({
    name: 'Approval',
    label: '审批',
    code: '009',
    id: 'approvalId',
    nameField: 'content',
    form: {
      申请信息: [
        picklist('systemTypeCode', '申请类型', optionsOf(applicationKinds), { req: true }),
        ...item,
        picklist('finished', '审批状态', ['0:待审批', '1:已同意', '-1:已拒绝', '2:已取消']),
        reference('approverId', '审批人', 'User', { req: true }),
        money('approvalAmount', '金额'),
        decimal('approvalHours', '时长(小时)'),
        text('travelCity', '出差城市'),
      ],
    },
    unseen,
    seenBy: 'sharedWith approverId',
    isPersonal: true,
    guard: guardApplication,
    columns: 'content systemTypeCode approverId finished createdBy createdOn',
    search: 'content',
    rights,
    // The filter runs after the rows are written, so the index inside the callback still counts
    // all topics. Rows 0, 4, 8 and 12 are kept; of these 0 and 12 are waiting, the others agreed
    // to.
    records: make => [...clerkApplications(make), ...withTopics(make, (topic, index) => ({
      ...topic,
      systemTypeCode: index % 2 ? '6' : '7',
      content: index % 2 ? '客户采购量较大，申请按九五折报价。' : '合同条款已与客户确认，申请用印。',
      approverId: make.rows('User')[0]!.userId!,
      approvalAmount: make.amount(50, 3000),
      finished: index % 3 ? '1' : '0',
    })).filter((_, index) => index % 4 === 0)],
  }),
]

/** What an approver writes: the decision, or who decides in their place. */
const decision = ['finished', 'approverId']

/**
 * Its approver decides an application or hands it on while it waits; its writer changes, withdraws and submits it again
 * until it was agreed to. Nobody agrees to their own, also after they gave it to somebody else.
 */
function guardApplication({ user: { userId }, changed, stored }: Writing) {
  // An empty value means that the decision is not being changed. A record that is not stored yet
  // counts as the writer's own.
  const { finished = '' } = changed
  const isWriters = !stored || stored.owningUser === userId
  // Writers may leave the state alone, submit with '0' or withdraw with '2'. Anybody else is
  // turned away if they created the record, which still holds after its owner has changed.
  if (isWriters ? !['', '0', '2'].includes(finished) : stored.createdBy === userId) throw new Refusal('不能审批自己的申请')
  // One field outside the decision is enough to refuse the whole change: an approver who sends
  // finished '1' together with new content gets nothing saved.
  if (!isWriters && (finished === '2' || Object.keys(changed).some(name => !decision.includes(name)))) throw new Refusal('不能操作别人的申请')
  if (!isWriters && stored.approverId !== userId) throw new Refusal('您不是该申请的审批人')
  // Holds for writer and approver alike. A refused application, '-1', passes, which lets the
  // writer submit it again.
  if (stored?.finished === '1') throw new Refusal('审批已完成')
  // Applies to the approver alone, because the writer must still be able to reopen what they
  // withdrew.
  if (!isWriters && stored.finished === '2') throw new Refusal('审批已被取消')
}

const matters = [
  '联系客户确认样机演示时间', '整理本周报价单并归档', '跟进备件到货情况', '补齐上月签收单照片', '准备客户回访提纲', '更新客户联系人信息',
]

/** What is still to be done: tasks and visits in turn, for the clerk and for the manager. */
function openTasks(make: Maker): Values[] {
  // Relies on the order of the users: the manager is the first row and the clerk the second. With
  // fewer than two users there are no tasks.
  const [manager, clerk] = make.rows('User')
  if (!manager || !clerk) return []
  return make.list(96, index => {
    // Givers change after every two rows while kinds change with each, so both people give tasks
    // as well as visits: rows 0 and 1 go to the clerk, rows 2 and 3 to the manager.
    const [giver, doer] = index % 4 < 2 ? [manager, clerk] : [clerk, manager]
    // Six of every eight rows are open. Their due time is index / 4 - 8 days back: row 0 is due in
    // eight days, row 32 now, and row 93 is over 15 days late. Finished rows end on the day they
    // were created.
    return {
      systemTypeCode: index % 2 ? '2' : '4',
      content: `${matters[index % 6]}（${index + 1}）`,
      finished: index % 8 < 6 ? '0' : '1',
      endTime: make.moment(index % 8 < 6 ? index / 4 - 8 : index / 3, 5),
      principalId: doer.userId!,
      owningUser: giver.userId!,
      owningBusinessUnit: giver.businessUnitId!,
      createdOn: make.moment(index / 3),
    }
  })
}

/** One application of each kind, written by the clerk for her superior. */
function clerkApplications(make: Maker): Values[] {
  const [manager, clerk] = make.rows('User')
  if (!manager || !clerk) return []
  const written: Record<string, Values> = {
    1: { content: '申请一台备用笔记本电脑，用于客户现场演示。' },
    2: { content: '家中有事，申请请假半天。', beginTime: `${make.moment(-2, 3)} 13:30`, endTime: `${make.moment(-2, 3)} 17:30`, approvalHours: '4' },
    3: { content: '周末配合客户停产检修，申请加班。', beginTime: `${make.moment(3, 3)} 09:00`, endTime: `${make.moment(3, 3)} 18:00`, approvalHours: '8' },
    4: { content: '到上海参加客户技术交流会。', beginTime: make.moment(-4, 5), endTime: make.moment(-6, 5), travelCity: '上海', approvalAmount: '1200.00' },
    5: { content: '上海出差费用报销。', approvalAmount: '884.00' },
    6: { content: '老客户批量采购，申请按九折报价。', approvalAmount: '56000.00' },
    7: { content: '年度框架合同已定稿，申请用印。', approvalAmount: '320000.00' },
  }
  // By position, one below the type code: the sixth entry, '-1', makes the request for a discount
  // the refused one.
  const states = ['0', '0', '1', '0', '0', '-1', '1']
  return make.list(7, index => ({
    ...written[index + 1],
    systemTypeCode: String(index + 1),
    finished: states[index]!,
    approverId: manager.userId!,
    owningUser: clerk.userId!,
    owningBusinessUnit: clerk.businessUnitId!,
    createdOn: make.moment(index),
  }))
}

/** The newest order has one for every month, of the others some have one or two, and so have customers. */
function withTopics(make: Maker, write: (topic: Values, index: number) => Values): Values[] {
  // Order 0 gets twelve topics, 30 days apart; orders 1, 2 and 3 get one, two and none, dated like
  // the order itself.
  const orders = make.rows('SalesOrder').slice(0, 150).flatMap((order, index) =>
    Array.from({ length: index ? index % 3 : 12 }, (_, month) => ({
      accountId: order.accountId!,
      relateId: order.orderId!,
      relateRecordContent: `销售订单:::${order.c__NOM}`,
      createdOn: index ? order.createdOn! : make.moment(month * 30),
      owningUser: order.owningUser!,
      owningBusinessUnit: order.owningBusinessUnit!,
    })))
  const accounts = make.rows('Account').filter((_, index) => index % 5 === 0).map(account => ({
    accountId: account.accountId!,
    relateRecordContent: '',
    owningUser: account.owningUser!,
    owningBusinessUnit: account.owningBusinessUnit!,
  }))
  // The index runs on from the orders into the companies, so texts and pictures keep rotating
  // across both.
  return [...orders, ...accounts].map(write)
}

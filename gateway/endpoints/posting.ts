/*
 * Takes in what users post: follow-ups, approvals, reports, votes, notices and comments, and tells
 * the client which records and progress steps these can refer to. New items pass through add and
 * edits through change, which share one path: valuesOf merges body and address, accept takes the
 * values in, check refuses incomplete items, and then the record is written. A follow-up's
 * progress is also copied to its customer by moveOn. Comments take their own path, because they
 * also change the record that they are about.
 */
import type { RelatedKind } from '../../src/services/event/lookups.ts'
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { accept } from '../engine/acceptance.ts'
import type { Entity } from '../engine/model.ts'
import { tableOf } from '../engine/records.ts'
import { relatedKinds, stepsOf } from '../engine/relatedProgress.ts'
import { demandOwner, demandRight, findRecord, openEntity, shares, visibleRecord } from '../engine/rights.ts'
import { stored, type Values } from '../engine/values.ts'
import { addRecord, updateRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

/**
 * Relies on Activity having a trackProgress field with options; without them the calls that use
 * this list would throw.
 */
const progress = () => entityNamed('Activity').fields.get('trackProgress')!.options!

export const posting: Endpoints = {
  'GET /gw/event/GetEventScheduleAndIsMust': () =>
    ({ listEntries: progress().map(({ value, label }) => ({ _value: value, _label: label })), must: false }),
  'GET /gw/event/getRelateEntityTrackProgress': ({ query }) => {
    // A missing id is an error, but an empty one is a valid request for the general steps.
    if (query.id === undefined) throw new Refusal('缺少参数 id')
    return { trackProgressList: query.id ? stepsOf(query.id) : progress(), must: 'false' }
  },
  'GET /gw/message/getRelateSettingByEntityName': ({ query }) => {
    const steps = stepsOf(demand(query, 'entityName'))
    // The steps are sent as JSON text inside a list of one; an entity without steps gives an empty
    // list.
    return steps.length ? [{ relateEntityTrackProgressConfig: JSON.stringify({ trackProgressList: steps }) }] : []
  },

  'GET /gw/event/getRelateRecordList': (): RelatedKind[] => relatedKinds.map(entityNamed).map(({ name, label, id, search }) =>
    ({ id: name, entity: name, entityLabel: label, entityId: id, searchFields: '', showFields: search.replaceAll(' ', ',') })),

  'GET /gw/event/GetRelateRecordContentById': ({ query, user }) => {
    const { entity, record } = findRecord(user, demand(query, 'relateId'))
    const account = entityNamed('Account')
    // The customer is fetched through visibleRecord, so its name is subject to the user's rights
    // as well.
    const accountName = record.accountId && visibleRecord(user, account, record.accountId).accountName
    return { relateRecordContent: `${entity.label}:::${record[entity.nameField]}`, accountId: record.accountId, accountName }
  },

  'POST /gw/event/addActivityAndShare': call => {
    const entity = openEntity(call.user, demand(call.query, 'entityName'))
    return { entityId: entity.name === 'Comment' ? comment(call, entity) : add(call, entity) }
  },

  'POST /gw/event/updateActivityAndShare': call => {
    const entity = openEntity(call.user, demand(call.query, 'entityName'))
    if (entity.name !== 'Activity' && entity.name !== 'Approval') throw new Refusal(`不支持修改${entity.label}`)
    change(call, entity, demand(call.body, entity.id))
  },

  'POST /gw/fresh/CreateFreshEntity': call => ({ entityId: add(call, entityNamed('Fresh')) }),
  'POST /gw/fresh/UpdateFreshEntity': call => change(call, entityNamed('Fresh'), demand(call.body, 'activityId')),

  'POST /gw/approval/ApprovalEntityAdd': ({ query, body, user }) => {
    const entity = entityNamed(demand(query, 'entityName'))
    // The record found is not used; the call stands here as a check on the approval before
    // anything is added.
    findRecord(user, demand(body, 'approvalId'))
    // A createdBy sent by the client is discarded. nextApproverId is kept out of accept and put
    // back as text afterwards.
    const { createdBy: _author, nextApproverId, ...given } = body
    if (!['ExpenseItem', 'ApprovalHistory'].includes(entity.name)) throw new Refusal(`不支持添加${entity.label}`)
    const values = accept(user, entity, given)
    return { entityId: addRecord(user, entity, nextApproverId ? { ...values, nextApproverId: String(nextApproverId) } : values) }
  },
}

function add({ query, body, user }: UserCall, entity: Entity): string {
  demandRight(user, entity, 'create')
  // An item with a report time starts with reportStatus '0'; a comment by its approver later sets
  // '1'.
  const unread = query.reportTime && { reportStatus: '0' }
  const values = { ...accept(user, entity, valuesOf(entity, body, query)), ...audienceOf(query), ...unread }
  // The user stands in as owner for this check, as the approver is compared with owningUser. It
  // comes before moveOn, so that a refused item leaves the customer's progress alone.
  check(entity, { owningUser: user.userId, ...values })
  moveOn(user, values)
  return addRecord(user, entity, values)
}

function change({ query, body, user }: UserCall, entity: Entity, id: string) {
  const record = visibleRecord(user, entity, id)
  // The principal of an item may change it without the general right to update. Approvals skip
  // this test, and posts must also pass demandOwner.
  if (entity.name !== 'Approval' && record.principalId !== user.userId) demandRight(user, entity, 'update')
  if (entity.name === 'Fresh') demandOwner(user, entity, record)
  const values = accept(user, entity, valuesOf(entity, body, query), record)
  // Who decides or completes an item names nobody.
  const audience = 'content' in body ? audienceOf(query) : undefined
  // The stored record is merged with the changes first, because an edit may carry just a few
  // fields and the check needs the whole item.
  check(entity, { ...record, ...values })
  // Whoever hands an application on still sees it, and writes that into its history.
  if (record.approverId === user.userId) values.auditedBy = [record.auditedBy, user.userId].filter(Boolean).join()
  // An undefined audience spreads to nothing and leaves sharedWith as it was; an edit with content
  // replaces it, even by empty text. The recount replaces the option text that came with the
  // values.
  updateRecord(user, entity, id, { ...values, ...audience, ...values.voteOptions && { voteOptions: recount(record, values.voteOptions) } })
  if (values.trackProgress) moveOn(user, record)
}

/** How far a follow-up has come, its customer has. */
function moveOn(user: User, { accountId = '', trackProgress }: Values) {
  const customers = entityNamed('Account')
  // An item without progress, or whose accountId is missing or not in the table, is passed over
  // without an error.
  if (trackProgress && tableOf(user.oid, customers).has(accountId)) updateRecord(user, customers, accountId, { trackProgress })
}

/** Moments come as milliseconds; a period and a progress stand in the address. */
function valuesOf(entity: Entity, body: Arguments<unknown>, query: Arguments<string>): Record<string, unknown> {
  // Only filled datetime fields are converted. Names that the entity doesn't have keep their
  // values and are left to accept.
  const values = Object.fromEntries(Object.entries(body).map(([name, value]) => {
    const field = entity.fields.get(name)
    return [name, field?.type === 'datetime' && value ? stored(new Date(Number(value)), 5) : value]
  }))
  // What stands in the address is spread last and wins over the body. An absent or empty parameter
  // adds nothing.
  return {
    ...values,
    ...query.progressValue && { trackProgress: query.progressValue },
    ...query.reportTime && periodOf(query.reportTime),
  }
}

/**
 * Drops empty pieces: "a,,b" gives a and b, and a missing text gives an empty list.
 */
const listIn = (text = '') => text.split(',').filter(Boolean)

function audienceOf({ shareAll = '', sharedUserIds, sharedBizUnitIds, sharedRoleIds }: Arguments<string>): Values {
  // Single quotes around the word are removed. The set then drops ids named twice: the users
  // "u1,u2" with the role "u2" give "u1,u2".
  const everybody = shareAll.replaceAll("'", '')
  return { sharedWith: [...new Set([everybody, ...[sharedUserIds, sharedBizUnitIds, sharedRoleIds].flatMap(listIn)])].filter(Boolean).join() }
}

/** The dates that the client offers for a report; any other word is a day. */
function periodOf(word: string): Values {
  const now = new Date()
  const day = (offset: number) => stored(new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset), 3)
  // The first of the pair is day 1 of the month, the second day 0 of the month after, which Date
  // reads as the last day before it. In May, month(-1) gives 1 April and 30 April.
  const month = (offset: number) => [0, 1].map(end => stored(new Date(now.getFullYear(), now.getMonth() + offset + end, 1 - end), 3))
  const periods: Record<string, string[]> = {
    lastWeek: [day(-7), day(-1)], thisWeek: [day(0), day(6)], nextWeek: [day(7), day(13)],
    lastMonth: month(-1), thisMonth: month(0), nextMonth: month(1),
  }
  // An unknown word finds no period, so both defaults apply and the word itself becomes start and
  // end.
  const [reportStartTime = word, reportEndTime = word] = periods[word] ?? []
  return { reportStartTime, reportEndTime, reportTimeSel: word }
}

interface VoteOption { id: string; content: string; count: number }
const optionsIn = (text = '[]') => JSON.parse(text) as VoteOption[]

/** Votes that came in while the options were edited still count. */
function recount({ voteOptions }: Values, text: string): string {
  // Counts are taken from the stored options, never from the sent ones. With a at 3 and b at 1
  // stored, sending a and c gives a 3 and c 0; the votes for b go with it.
  const counts = new Map(optionsIn(voteOptions).map(({ id, count }) => [id, count]))
  return JSON.stringify(optionsIn(text).map(option => ({ ...option, count: counts.get(option.id) ?? 0 })))
}

/** What must be there, by the type of an item. */
function check(entity: Entity, values: Values) {
  // Only posts and approvals have rules here; other entities pass. Callers hand in complete
  // values, since a missing field counts as a mistake.
  const mistake = entity.name === 'Fresh' ? mistakeInPost(values)
    : entity.name === 'Approval' && values.approverId === values.owningUser ? '不能审批自己的申请' : undefined
  if (mistake) throw new Refusal(mistake)
}

/**
 * Returns the message for the first rule that is broken, or undefined if the post may be kept.
 */
function mistakeInPost({ freshType = '', voteUserAndUnit, voteDeadline, voteOptions, noticeUserAndUnit, reportApprover }: Values): string | undefined {
  if (freshType === '2') {
    const options = optionsIn(voteOptions)
    // Every option needs a text and an id of its own, as recount finds votes by id and would mix
    // up two options that share one.
    const isWhole = options.every(({ content }) => content) && new Set(options.map(({ id }) => id)).size === options.length
    return !voteUserAndUnit || !voteDeadline ? '请填写投票范围和截止时间' : options.length < 2 || !isWhole ? '投票选项有误' : undefined
  }
  if (freshType === '3') return noticeUserAndUnit ? undefined : '请填写公告范围'
  // These three types need an approver; types without a rule pass.
  return ['4', '5', '6'].includes(freshType) && !reportApprover ? '请选择批阅人' : undefined
}

/** Whoever is mentioned in a comment may read what it is about; a reviewer's comment marks a report as read. */
function comment({ query, body, user }: UserCall, entity: Entity): string {
  const { entity: about, record } = findRecord(user, demand(body, 'objectId'))
  if (!about.setting?.isUseComment && about.name !== 'Approval' && about.name !== 'AttendanceAppeal') throw new Refusal(`${about.label}没有开启评论`)
  const values = accept(user, entity, body)
  if (!values.content && !values.photoFileUrl && !values.attachmentFileUrl) throw new Refusal('评论内容不能为空')
  // A reply must point to a comment that the user may see.
  if (values.parentCommentId) visibleRecord(user, entity, values.parentCommentId)
  const mentioned = listIn(audienceOf(query).sharedWith)
  // Entities with a sharedWith field keep their readers on the record, the others in shares()
  // under the record's id. Both ways add to the earlier readers instead of replacing them. This
  // stands after the refusals above, so a rejected comment opens the record to nobody.
  if (about.fields.has('sharedWith')) record.sharedWith = [...new Set([...listIn(record.sharedWith), ...mentioned])].join()
  else shares().set(record[about.id]!, new Set([...shares().get(record[about.id]!) ?? [], ...mentioned]))
  if (record.reportApprover === user.userId) record.reportStatus = '1'
  return addRecord(user, entity, values)
}

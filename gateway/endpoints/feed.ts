/*
 * Answers the feed's calls: menu and tag lists out of fixed tables, votes, gold rewards, likes and
 * the paged query of records. Calls about one record look it up by id with findRecord and then
 * hand the change to the engine's functions. Rewards and likes are rows of their own that point
 * back to their record by its id. The general query runs through readFeed, which filters, sorts
 * and cuts a page in that order, and marks a record as read when it was asked for by its own id.
 */
import { parseCondition } from '../../src/core/condition.ts'
import type { FeedRow } from '../../src/services/event/feed.ts'
import type { GoldRewards } from '../../src/services/event/items.ts'
import type { FeedMenu } from '../../src/services/event/lookups.ts'
import { demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { avatarPath } from '../engine/objectStore.ts'
import { deleteWith, feedRow, goldOf, pay, readNotice, vote } from '../engine/posts.ts'
import { criteriaTest, sortBy } from '../engine/query.ts'
import { shown, tableOf } from '../engine/records.ts'
import { demandDeletable, fieldFinder, findRecord, openEntity, visibleRecords } from '../engine/rights.ts'
import { addRecord } from '../engine/writing.ts'
import { applicationKinds, followUpKinds, tags } from '../entities/followUps.ts'
import { entityNamed } from '../entities/index.ts'
import { postKinds } from '../entities/posts.ts'

/**
 * The key of a kind serves three times: under the name 'Fresh', a key 'a' gives menuURL 'a',
 * shareType 'a' and menuName 'Fresha'. Renaming a key therefore changes what clients send back as
 * well as the menu.
 */
const menus = (kinds: object, menuName: string) => Object.entries(kinds).map(([menuURL, menuLabel]): FeedMenu =>
  ({ menuLabel, menuURL, menuName: `${menuName}${menuURL}`, shareType: menuURL }))

/**
 * Ids are positions counted from '1', so a phrase inserted in the middle shifts the ids of those
 * after it.
 */
const quickWords = ['已与客户确认', '客户要求尽快回复', '请同事协助跟进', '按约定时间完成']

/** What colleagues write to one another, and what they make of it. */
export const feed: Endpoints = {
  'GET /gw/fresh/GetFreshTypeMenus': () => menus(postKinds, 'Fresh'),
  'GET /gw/event/GetEventNavMenu': () => menus(followUpKinds, 'Activity'),
  'GET /gw/approval/GetApprovalTypeMenus': () => menus(applicationKinds, 'Approval'),
  'GET /gw/event/GetEventTagList': () => tags.map(tagName => ({ tagName })),
  'GET /gw/event/GetQuickword': () => quickWords.map((content, index) => ({ quickWordId: String(index + 1), content })),

  'GET /gw/event/GetQueryListView': readFeed,

  'GET /gw/event/GetRelateRecordInfo': ({ query, user }) => {
    const { entity, record } = findRecord(user, demand(query, 'relateId'))
    return { entity: entity.name, entityId: record[entity.id], entityLabel: entity.label }
  },

  'POST /gw/fresh/SetFreshVote': ({ body, user }) => {
    vote(user, demand(body, 'activityId'), demand(body, 'voteOptions').split(','))
    return '投票成功'
  },

  'GET /gw/event/GetGoldRewardList': ({ query, user }): GoldRewards => {
    const { entity, record } = findRecord(user, demand(query, 'activityId'))
    const rewards = entityNamed('GoldReward')
    // Rewards hold the id of the record they were given for, so the match uses the found record's
    // own id field.
    const rows = [...tableOf(user.oid, rewards).values()].filter(({ activityId }) => activityId === record[entity.id])
    const givers = tableOf(user.oid, entityNamed('User'))
    return {
      goldRewardList: rows.map(row => ({
        fields: ['createdBy', 'createdOn', 'goldValue', 'content'].map(fieldName => ({
          fieldName, value: row[fieldName] ?? '', label: shown(user.oid, rewards.fields.get(fieldName)!, row[fieldName]),
        })),
      })),
      userHeadImgs: Object.fromEntries(rows.map(({ createdBy }) => [createdBy!, avatarPath(givers.get(createdBy!)!)])),
    }
  },

  'POST /gw/event/addGoldReward': ({ body, user }) => {
    const { entity, record } = findRecord(user, demand(body, 'activityId'))
    const amount = Number(body.goldValue)
    // Payment comes before the reward row, so a refusal thrown by pay leaves no reward behind.
    pay(user, record, amount)
    addRecord(user, entityNamed('GoldReward'), {
      activityId: record[entity.id]!, goldValue: String(amount), content: String(body.content ?? ''),
    })
  },

  'GET /gw/user/GetUserGoldValue': ({ user }) => ({ goldValue: goldOf(user) }),

  'POST /gw/event/addActivityRelated': ({ query, body, user }) => {
    const entity = entityNamed(demand(query, 'entityName'))
    if (entity.name !== 'MyLike') throw new Refusal(`不支持添加${entity.label}`)
    const { entity: liked, record } = findRecord(user, demand(body, 'objectId'))
    const objectId = record[liked.id]!
    // One like per user and object: the same objectId liked by a colleague does not count, because
    // owningUser must match too.
    const known = [...tableOf(user.oid, entity).values()].some(like => like.objectId === objectId && like.owningUser === user.userId)
    if (known) throw new Refusal('您已经赞过了')
    return addRecord(user, entity, { objectId, flag: '1' })
  },

  'POST /gw/event/delActivityRelated': ({ body, user }) => {
    const id = demand(body, 'entityId')
    const { entity, record } = findRecord(user, id)
    // This check has to stay ahead of the deletion, since it stops the call by throwing.
    demandDeletable(user, entity, record)
    deleteWith(user, entity, id)
    return '删除成功'
  },
}

/** Records of any entity that meet a condition text; feeds and pickers both ask here. */
function readFeed({ query, user }: UserCall): { data: FeedRow[] } {
  const entity = openEntity(user, demand(query, 'entityName'))
  const find = fieldFinder(user, entity)
  const criteria = query.criteria ?? ''
  const { entityId } = query
  // An entityId keeps the record itself and those that link to it through one of three fields;
  // without one, this filter passes everything.
  const rows = visibleRecords(user, entity)
    .filter(record => !entityId || [record[entity.id], record.relatedActivityId, record.relateId, record.accountId].includes(entityId))
    .filter(criteriaTest(criteria, user.oid, find))
  // Without an order in the condition text, the newest records come first.
  const { fieldName, ascending } = parseCondition(criteria).orderBy ?? { fieldName: 'createdOn', ascending: false }
  const sorted = sortBy(rows, find(fieldName), ascending, user.oid)
  const first = Number(query.firstResult || 0)
  // The end follows from the start: firstResult '40' without maxResults gives the rows at 40 to
  // 59.
  const page = sorted.slice(first, first + Number(query.maxResults || 20))
  // Rows that merely link to entityId are returned without being marked, and so is nothing marked
  // when the record itself falls outside the page.
  if (entityId) page.filter(record => record[entity.id] === entityId).forEach(record => readNotice(user, record))
  const fieldNames = (query.fieldNames ?? '').split('@@@').filter(Boolean)
  return { data: page.map(record => feedRow(user, entity, record, fieldNames) as FeedRow) }
}

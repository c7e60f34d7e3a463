import { Refusal } from '../call.ts'
import { entityNamed, entityOfRecord } from '../entities/index.ts'
import { names, type User } from '../organisation/people.ts'
import { state } from '../state.ts'
import type { Entity, Field } from './model.ts'
import { avatarPath, fileSize, pathsIn } from './objectStore.ts'
import { shown, tableOf } from './records.ts'
import { progressCells } from './relatedProgress.ts'
import { fieldFinder, sees, visibleRecord } from './rights.ts'
import { stored, type Values } from './values.ts'

type Row = Record<string, string | number>

const belonging = (oid: string, entity: string, field: string, id: string) =>
  [...tableOf(oid, entityNamed(entity)).values()].filter(record => record[field] === id)

/** What is counted when it is asked for, so that no count is ever wrong. */
const counters: Record<string, (oid: string, id: string) => number> = {
  commentCount: (oid, id) => belonging(oid, 'Comment', 'objectId', id).length,
  likeCount: (oid, id) => belonging(oid, 'MyLike', 'objectId', id).length,
  goldRewardCount: (oid, id) => belonging(oid, 'GoldReward', 'activityId', id).length,
  todoCount: (oid, id) => belonging(oid, 'Activity', 'relatedActivityId', id).length,
  historyCount: (oid, id) => belonging(oid, 'ApprovalHistory', 'approvalId', id).length,
  sharingCount: () => 0,
  taskCount: () => 0,
  attachmentCount: () => 0,
}

/** Types and states are read as codes, with their names beside them. */
const isCode = ({ name, options }: Field) => !!options && name !== 'trackProgress'

/** The fields of a row as feeds read them: what users see, and under other names what is stored. */
export function feedRow(user: User, entity: Entity, record: Values, fieldNames: string[]): Row {
  const id = record[entity.id]!
  const author = tableOf(user.oid, entityNamed('User')).get(record.owningUser!)
  const like = belonging(user.oid, 'MyLike', 'objectId', id).find(({ owningUser }) => owningUser === user.userId)
  const sharing = (record.sharedWith ?? '').split(',').filter(Boolean)
    .map(each => `${each}=${shown(user.oid, { name: '', label: '', type: 'people' }, each)}`)
  return {
    ...Object.assign({}, ...fieldNames.map(name => cellOf(user, entity, record, name))) as Row,
    ...entity.name === 'Activity' && progressCells(record),
    // Who voted in secret is told by nothing but an id.
    ...record.votePrivate === '1' && { voteSuccessUserAndUnit: '' },
    [entity.id]: id,
    myAvatar: author ? avatarPath(author) : '',
    myLikeFlag: like ? 1 : 0,
    myLikeId: like?.likeId ?? '',
    sharingAtId: `{${sharing.join(', ')}}`,
    attachmentFileSizes: pathsIn(record.attachmentFileUrl).map(path => fileSize('file', path)).join('|||'),
  }
}

function cellOf(user: User, entity: Entity, record: Values, name: string): Row {
  const [reference = '', inner] = name.split('.')
  const count = counters[name]
  if (count) return { [name]: count(user.oid, record[entity.id]!) }
  const field = fieldFinder(user, entity)(reference)
  const value = record[field.name] ?? ''
  if (inner) return cellOfReference(user, value, reference, inner)
  if (isCode(field)) return { [name]: value, [`${name}-label`]: shown(user.oid, field, value) }
  const isStoredApart = field.to || field.options || field.type === 'people' || field.relates
  return { [name]: shown(user.oid, field, value), ...isStoredApart && { [`${name}-value`]: value } }
}

function cellOfReference(user: User, id: string, reference: string, name: string): Row {
  const entity = entityOfRecord(id)
  const record = entity && tableOf(user.oid, entity).get(id)
  // Whoever sees an item does not see by that what it is about.
  if (!record || !sees(user, entity, record)) return { [`${reference}.${name}`]: '' }
  const author = tableOf(user.oid, entityNamed('User')).get(record.owningUser!)
  const cells = { ...entity.fields.has(name) && cellOf(user, entity, record, name), myAvatar: author ? avatarPath(author) : '' }
  return Object.fromEntries(Object.entries(cells).map(([key, value]) => [`${reference}.${key}`, value]))
}

/** Whoever is asked for a receipt gives it by opening the notice. */
export function readNotice(user: User, post: Values) {
  const { noticeReceiptUserAndUnit = '', noticeReadUserAndUnit = '' } = post
  if (!names(noticeReceiptUserAndUnit, user) || names(noticeReadUserAndUnit, user)) return
  post.noticeReadUserAndUnit = [noticeReadUserAndUnit, user.userId].filter(Boolean).join()
}

interface Option { id: string; count: number }

/** One vote for each of those who are asked, while the time for it lasts. */
export function vote(user: User, activityId: string, chosen: string[]) {
  const entity = entityNamed('Fresh')
  const post = visibleRecord(user, entity, activityId)
  const { voteUserAndUnit = '', voteSuccessUserAndUnit = '', voteType, voteMultLimit, voteDeadline = '' } = post
  const options = JSON.parse(post.voteOptions || '[]') as Option[]
  const most = { 0: 1, 1: Number(voteMultLimit) }[voteType!] ?? options.length
  if (!names(voteUserAndUnit, user)) throw new Refusal('不在投票范围内')
  if (names(voteSuccessUserAndUnit, user)) throw new Refusal('您已经投过票了')
  if (voteDeadline && voteDeadline < stored(new Date()).slice(0, voteDeadline.length)) throw new Refusal('投票已截止')
  if (!chosen.length || chosen.length > most || chosen.some(id => !options.some(option => option.id === id))) throw new Refusal('投票选项有误')
  post.voteOptions = JSON.stringify(options.map(option => ({ ...option, count: option.count + Number(chosen.includes(option.id)) })))
  post.voteSuccessUserAndUnit = [voteSuccessUserAndUnit, user.userId].filter(Boolean).join()
}

/** What users have to give away. */
const purses = state(() => new Map<string, number>())
export const goldOf = ({ userId }: User) => purses().get(userId) ?? 1280

export function pay(user: User, post: Values, amount: number) {
  if (!Number.isInteger(amount) || amount <= 0) throw new Refusal('请输入打赏的金币数')
  if (post.owningUser === user.userId) throw new Refusal('不能打赏自己')
  if (amount > goldOf(user)) throw new Refusal(`金币不足，您还有${goldOf(user)}金币`)
  purses().set(user.userId, goldOf(user) - amount)
}

/** Deletes a record with all that was said about it. */
export function deleteWith(user: User, entity: Entity, id: string) {
  for (const other of ['Comment', 'MyLike', 'GoldReward', 'ExpenseItem', 'ApprovalHistory'].map(entityNamed)) {
    const table = tableOf(user.oid, other)
    for (const [key, record] of table) if (record[other.about!] === id) table.delete(key)
  }
  tableOf(user.oid, entity).delete(id)
}

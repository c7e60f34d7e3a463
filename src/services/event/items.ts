/*
 * Writes what happens in the feed: items are added, changed, voted on, rewarded, liked and
 * removed. An item with an audience is itself the posted data, while audience builds the query
 * part that names its entity and those who may see it. General items pass through add and update,
 * which hold one endpoint each; "Fresh" ones have endpoints of their own and carry a reportTime.
 * Adding an item answers its entityId, whereas the updates are posted without a shape for the
 * reply.
 */
import { req_detelt } from '../universal/records.ts'
import { get, post } from '@/core/request/service.ts'

/** Ids of those who may see an item, joined by ",". */
type Ids = string | string[]
type Item = object
/**
 * Zero can come as 0 or as "0"; progressOf keeps both, since a string that is not empty is truthy.
 */
type Progress = string | number
type ShareAll = string | boolean

/**
 * The three id lists share one type, so the compiler does not notice when a caller swaps them: the
 * order is users, units, roles. An array is passed on as it is; nothing is joined here.
 */
const audience = (
  entityName: string, sharedUserIds: Ids, sharedBizUnitIds: Ids, sharedRoleIds: Ids, shareAll: ShareAll,
) => ({ entityName, shareAll, sharedUserIds, sharedBizUnitIds, sharedRoleIds })

const add = (item: Item, query: object) => post<{ entityId: string }>('/gw/event/addActivityAndShare', item, query, { entityId: '' })
const update = (item: Item, query: object) => post('/gw/event/updateActivityAndShare', item, query)

/** A progress of 0 counts, an empty one does not. */
const progressOf = (progress?: Progress) => (progress || progress === 0 ? progress : undefined)

// Adding and updating items, with those who may see them

export const comment_addNewModule = (
  entityName: string | undefined, userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, item: Item,
  progress?: Progress,
) =>
  add(item, {
    ...audience(entityName || 'Activity', userIds, unitIds, roleIds, shareAll),
    progressValue: progressOf(progress),
  })

/**
 * Unlike comment_addNewModule, this has no fallback for the entity name, so the caller must know
 * the kind. A progress of 0 puts 0 into the query, an empty text puts undefined there.
 */
export const comment_modifyTheModule = (
  entityName: string, userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, item: Item, progress?: Progress,
) =>
  update(item, {
    ...audience(entityName, userIds, unitIds, roleIds, shareAll),
    progressValue: progressOf(progress),
  })

export const req_addActivityAndShares = (
  userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, item: Item, reportTime: string,
) => post<{ entityId: string }>('/gw/fresh/CreateFreshEntity', item, {
  ...audience('Fresh', userIds, unitIds, roleIds, shareAll), reportTime,
}, { entityId: '' })

/**
 * No id is among the arguments, so what tells the server which post to change has to be inside the
 * item.
 */
export const req_UpdateFreshEntity = (
  userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, item: Item, reportTime: string,
) => post('/gw/fresh/UpdateFreshEntity', item, { ...audience('Fresh', userIds, unitIds, roleIds, shareAll), reportTime })

/**
 * The first argument is ignored but still has to be filled to keep the others in place.
 * progressValue does not pass through progressOf here, so an empty text goes into the query
 * unchanged.
 */
export const req_addActivityAndShare = (
  _unused: unknown, userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, progressValue: Progress, item: Item,
) => add(item, { ...audience('Activity', userIds, unitIds, roleIds, shareAll), progressValue })

export const req_updateActivityAndShare = (
  _unused: unknown, userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, progressValue: Progress, item: Item,
) => update(item, { ...audience('Activity', userIds, unitIds, roleIds, shareAll), progressValue })

export const req_addApprovalAndShare = (
  userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, item: Item,
) => add(item, audience('Approval', userIds, unitIds, roleIds, shareAll))

export const req_updateApprovalAndShare = (
  userIds: Ids, unitIds: Ids, roleIds: Ids, shareAll: ShareAll, item: Item,
) => update(item, audience('Approval', userIds, unitIds, roleIds, shareAll))

/**
 * shareAll comes first here, ahead of the ids, unlike in the functions above; as both can be
 * strings, a wrong order may still compile.
 */
export const req_addActivityRelated = (
  shareAll: ShareAll, userIds: Ids, unitIds: Ids, roleIds: Ids, item: Item,
) => add(item, audience('Comment', userIds, unitIds, roleIds, shareAll))

/** Finishes, cancels or refuses an approval. */
export const req_updateType = (approval: Item) => update(approval, { entityName: 'Approval' })

export const req_ApprovalEntityAdd = (item: Item, entityName: string) =>
  post<{ entityId: string }>('/gw/approval/ApprovalEntityAdd', item, { entityName }, { entityId: '' })

export const req_delActivityRelated = (entityId: string) => post('/gw/event/delActivityRelated', { entityId })

// Votes, rewards and likes

export const req_SetFreshVote = (activityId: string, voteOptions: string) =>
  post<string>('/gw/fresh/SetFreshVote', { activityId, voteOptions }, {}, '')

/**
 * The two cost arguments hold their positions but are not read: with a goldValue of 5 and a cost
 * of 3, the request carries 5 for the reward and 0 for both costs.
 */
export const req_addGoldReward = (
  activityId: string, goldValue: number | string, _costPool: unknown, _costUser: unknown, content: string,
) => post('/gw/event/addGoldReward', { activityId, goldValue, costPoolValue: 0, costUserValue: 0, content })

export interface GoldRewards {
  goldRewardList: { fields: { fieldName: string; value: string; label: string }[] }[]
  /** User ids to picture paths. */
  userHeadImgs: Record<string, string>
}

export const req_GetGoldRewardList = (activityId: string) =>
  get<GoldRewards>('/gw/event/GetGoldRewardList', { activityId }, { goldRewardList: [{ fields: [] }], userHeadImgs: {} })

/** Answers the id of the like, which takes it back. */
export const req_fabulous = (like: { objectId: string; flag: number }) =>
  post<string>('/gw/event/addActivityRelated', like, { entityName: 'MyLike' }, '')

/**
 * The id to give is the one that req_fabulous answered, not the objectId of the liked item.
 */
export const req_delete = (record_id: string) => req_detelt('MyLike', record_id)

/**
 * Picks three properties out, so anything else on the caller's object is not sent.
 */
export const handleAttendanceAppeal = (
  { id, handleResult, handleDesc }: { id: string; handleResult: string | number; handleDesc: string },
) => post('/gw/attendance/handleAttendanceAppeal', { id, handleResult, handleDesc })

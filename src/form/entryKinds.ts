import type { StoredContent } from './sameContent.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { mapReply, type ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { advQuery, equals } from '@/services/advQuery.ts'
import { public_GetQueryListView } from '@/services/event/feed.ts'
import { req_GetGoldRewardList } from '@/services/event/items.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

/** Times are the server's own texts. */
export interface ListedEntry {
  id: string
  createdOn?: string
  modifiedOn?: string
}

/** How entries of one kind are found, and read again. Records, and what users write, have theirs here. */
export interface EntryKind {
  entity: string
  /** `kindOf` makes it again after a restart; without this, what is on its way then is forgotten. */
  isKept?: boolean
  /** It can be shown. All else is seen with what it is about. */
  hasPage?: boolean
  /** What this user has made of it, the newest first. */
  list(): Promise<ResponseData<readonly ListedEntry[]>>
  /** What one of them holds in these fields. Without this, whatever is new is what was sent. */
  read?(id: string, fields: readonly string[]): Promise<ResponseData<StoredContent>>
  /** There is one at most, or none: nobody has to know what was there before. */
  isSingle?: boolean
}

/** More than anybody makes while they fill in one form. */
const many = 50

export const recordKind = (entity: string): EntryKind => ({
  entity,
  isKept: true,
  hasPage: true,
  list: async () => mapReply(await advQuery({
    entity, fields: 'createdOn,modifiedOn', extra: [equals('createdBy', signedInUser()?.userId ?? '')],
    page: 1, size: many, sort: { field: 'createdOn', ascending: false },
  }), ({ data }) => data),
  read: id => req_genericEntityGetEntityData(entity, id),
})

/** Under which name rows of what users write have their id. */
export const writtenIds = {
  Fresh: 'activityId', Activity: 'activityId', Approval: 'approvalId', Comment: 'commentId', ApprovalHistory: 'approvalHistoryId',
  AttendanceAppeal: 'attendanceAppealId',
} as const

export type Written = keyof typeof writtenIds

/** What users write has an endpoint of its own. `among` says where to look, if not among all that is theirs. */
export function writtenKind(entity: Written, among?: string): EntryKind {
  const idField = writtenIds[entity]
  return {
    entity,
    isKept: !among,
    hasPage: !among && entity !== 'Comment',
    async list() {
      const test = among ?? `createdBy=${quoteLiteral(signedInUser()?.userId ?? '')}`
      const reply = await public_GetQueryListView('createdOn,modifiedOn', entity, `(${test}) order by createdOn desc`, 0, many)
      return mapReply(reply, ({ data }) => data.map(row => ({ id: row[idField]!, createdOn: row.createdOn, modifiedOn: row.modifiedOn })))
    },
    async read(id, fields) {
      const reply = await public_GetQueryListView(fields.join(), entity, `${idField}=${quoteLiteral(id)}`, 0, 1)
      return mapReply(reply, ({ data: [row = {}] }) => ({ entityMessage: fields.map(name => {
        const text = row[name] ?? ''
        return { fieldName: name, label: row[`${name}-label`] ?? text, fieldValue: row[`${name}-value`] ?? text }
      }) }))
    },
  }
}

/** What this user gave for an item. Rewards have no ids: nobody takes one back, so their number tells whether there is a new one. */
export const rewardKind = (activityId = ''): EntryKind => ({
  entity: 'GoldReward',
  isKept: true,
  list: async () => mapReply(await req_GetGoldRewardList(activityId), ({ goldRewardList }) => goldRewardList
    .filter(({ fields }) => fields.some(({ fieldName, value }) => fieldName === 'createdBy' && value === signedInUser()?.userId))
    .map((_reward, place) => ({ id: `${activityId} ${place}` }))),
})

export function kindOf(entity: string, { activityId }: Record<string, string>): EntryKind {
  if (entity === 'GoldReward') return rewardKind(activityId)
  return entity in writtenIds ? writtenKind(entity as Written) : recordKind(entity)
}

import type { StoredContent } from './sameContent.ts'
import { type FilterCondition, quoteLiteral } from '@/core/condition.ts'
import { mapReply, type ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { advQuery, equals } from '@/services/advQuery.ts'
import { public_GetQueryListView } from '@/services/event/feed.ts'
import { req_GetGoldRewardList } from '@/services/event/items.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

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
  /** What this user has made of it, the newest first; with `since`, nothing older. */
  list(since?: string): Promise<ResponseData<readonly ListedEntry[]>>
  /** What one of them holds in these fields. Without this, whatever is new is what was sent. */
  read?(id: string, fields: readonly string[]): Promise<ResponseData<StoredContent>>
  /** There is one at most, or none: nobody has to know what was there before. */
  isSingle?: boolean
}

/** More than anybody makes within one second, or minute. */
const few = 20

export const savedRecord = (entity: string): EntryKind => ({
  entity,
  isKept: true,
  hasPage: true,
  async list(since) {
    const own = [equals('createdBy', signedInUser()?.userId ?? '')]
    const extra: FilterCondition[] = since ? [...own, { fieldName: 'createdOn', operator: '>=', value: since }] : own
    const reply = await advQuery({
      entity, fields: 'createdOn,modifiedOn', extra, page: 1, size: since ? 100 : few, sort: { field: 'createdOn', ascending: false },
    })
    return mapReply(reply, ({ data }) => data.map(({ id, createdOn, modifiedOn }) => ({ id, createdOn, modifiedOn })))
  },
  read: id => req_genericEntityGetEntityData(entity, id),
})

/** Under which name rows of what users write have their id. */
export const idFields = {
  Fresh: 'activityId', Activity: 'activityId', Approval: 'approvalId', Comment: 'commentId', ApprovalHistory: 'approvalHistoryId',
  AttendanceAppeal: 'attendanceAppealId',
} as const

export type Written = keyof typeof idFields

/** What users write has an endpoint of its own. `among` says where to look, if not among all that is theirs. */
export function written(entity: Written, among?: string): EntryKind {
  const idField = idFields[entity]
  const query = (criteria: string, fields: readonly string[], most: number) =>
    public_GetQueryListView(fields.join(), entity, criteria, 0, most)
  return {
    entity,
    isKept: !among,
    hasPage: !among && entity !== 'Comment',
    async list(since) {
      const tests = [among ?? `createdBy=${quoteLiteral(signedInUser()?.userId ?? '')}`, since && `createdOn>=${quoteLiteral(since)}`]
      const criteria = `${tests.filter(Boolean).map(test => `(${test})`).join(' and ')} order by createdOn desc`
      const reply = await query(criteria, ['createdOn', 'modifiedOn'], since ? 100 : few)
      return mapReply(reply, ({ data }) => data.map(row => ({ id: row[idField]!, createdOn: row.createdOn, modifiedOn: row.modifiedOn })))
    },
    async read(id, fields) {
      const reply = await query(`${idField}=${quoteLiteral(id)}`, fields, 1)
      return mapReply(reply, ({ data: [row = {}] }) => ({ entityMessage: fields.map(fieldName =>
        ({ fieldName, label: row[fieldName] ?? '', fieldValue: row[`${fieldName}-value`] ?? row[fieldName] ?? '' })) }))
    },
  }
}

const valueIn = (fields: readonly EntityField[], name: string) => fields.find(({ fieldName }) => fieldName === name)?.fieldValue

/** What this user gave for an item. Rewards have no ids: their places in its list tell them apart. */
export function rewards(activityId = ''): EntryKind {
  const own = async () => mapReply(await req_GetGoldRewardList(activityId), ({ goldRewardList }) => goldRewardList
    .map(({ fields }, place) => ({ id: `${activityId} ${place}`, fields: fields.map(({ fieldName, value }) => ({ fieldName, fieldValue: value })) }))
    .filter(({ fields }) => valueIn(fields, 'createdBy') === signedInUser()?.userId).toReversed())
  return {
    entity: 'GoldReward',
    isKept: true,
    list: async () => mapReply(await own(), all => all.map(({ id, fields }) => {
      const createdOn = valueIn(fields, 'createdOn')
      return { id, createdOn, modifiedOn: createdOn }
    })),
    read: async id => mapReply(await own(), all => ({ entityMessage: all.find(reward => reward.id === id)?.fields ?? [] })),
  }
}

export function kindOf(entity: string, { activityId }: Record<string, string>): EntryKind {
  if (entity === 'GoldReward') return rewards(activityId)
  return entity in idFields ? written(entity as Written) : savedRecord(entity)
}

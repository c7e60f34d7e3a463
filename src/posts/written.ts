import { all } from './feedQuery.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { mapReply } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { readsSame } from '@/form/savedRecord.ts'
import type { EntryKind } from '@/form/sendOnce.ts'
import { type FeedRow, req_GetQueryListViews } from '@/services/event/feed.ts'

/** Under which name rows of what users write have their id. */
export const idFields = {
  Fresh: 'activityId', Activity: 'activityId', Approval: 'approvalId', Comment: 'commentId', ApprovalHistory: 'approvalHistoryId',
  AttendanceAppeal: 'attendanceAppealId',
} as const

export type Written = keyof typeof idFields

type Values = Record<string, string | number | undefined>

/**
 * How something that the user wrote is found again: by those of its values that the server keeps as they were sent. Texts may
 * be longer than an address can be, and so are compared here. `wordsOf` reads them where colleagues can correct them.
 */
export const written = <Content>(entity: Written, valuesOf: (sent: Content) => Values, wordsOf?: (row: FeedRow) => string): EntryKind<Content> => ({
  async find(sent, since) {
    const values = Object.entries(valuesOf(sent)).flatMap(([name, value]) => value ? [[name, String(value)] as const] : [])
    const own = all(`createdBy=${quoteLiteral(signedInUser()?.userId ?? '')}`, `createdOn>=${quoteLiteral(since)}`)
    const reply = await req_GetQueryListViews(`${own} order by createdOn desc`, ['createdOn', ...values.map(([name]) => name)], undefined, entity)
    return mapReply(reply, ({ data }) => data.flatMap(row => {
      const entry = { id: row[idFields[entity]]!, createdOn: row.createdOn }
      const isEqual = values.every(([name, value]) => readsSame(value.trim(), String(row[`${name}-value`] ?? row[name] ?? '').trim()))
      if (isEqual) return entry
      return wordsOf ? { ...entry, otherWords: wordsOf(row) } : []
    }))
  },
})

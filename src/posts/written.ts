import { all } from './feedQuery.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { mapReply } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import type { EntryKind } from '@/form/sendOnce.ts'
import { req_GetQueryListViews } from '@/services/event/feed.ts'

/** Under which name rows of what users write have their id. */
export const idFields = {
  Fresh: 'activityId', Activity: 'activityId', Approval: 'approvalId', Comment: 'commentId', ApprovalHistory: 'approvalHistoryId',
  AttendanceAppeal: 'attendanceAppealId',
} as const

export type Written = keyof typeof idFields

type Values = Record<string, string | number | undefined>

/** How something that the user wrote is found again: by those of its values that the server keeps as they were sent. */
export const written = <Content>(entity: Written, valuesOf: (sent: Content) => Values): EntryKind<Content> => ({
  async find(sent, since) {
    const tests = Object.entries({ createdBy: signedInUser()?.userId, ...valuesOf(sent) })
      .map(([name, value]) => value ? `${name}=${quoteLiteral(value)}` : '')
    const criteria = `${all(...tests, `createdOn>=${quoteLiteral(since)}`)} order by createdOn desc`
    const reply = await req_GetQueryListViews(criteria, ['createdOn'], undefined, entity)
    return mapReply(reply, ({ data }) => data.map(row => ({ id: row[idFields[entity]]!, createdOn: row.createdOn })))
  },
})

import { onSessionReset, signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { onEvent } from '@/platform/index.ts'
import { advQuery } from '@/services/advQuery.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import '@/utils/changes.ts'

/** Records that an answer named: no other save made them. */
const named = new Set<string>()

onEvent('recordChanged', ({ id }) => void (id && named.add(id)))
onSessionReset(() => named.clear())

/**
 * The id of the new record with these values whose save got no answer: the newest one that this user made, and that no
 * answer named. Empty when it was not stored; null when nobody can say now, and the user was told.
 */
export async function findSaved(entity: string, sent: Record<string, string>): Promise<string | null> {
  const newest = await advQuery({ entity, fields: 'createdOn', page: 1, size: 20, sort: { field: 'createdOn', ascending: false } })
  if (!newest.success) return tell(newest.msg)
  const ids = newest.data.data.map(({ id }) => id).filter(id => !named.has(id))
  const replies = await Promise.all(ids.map(id => req_genericEntityGetEntityData(entity, id)))
  const lost = replies.find(({ success, reason }) => !success && reason !== 'refused')
  if (lost) return tell(lost.msg)
  const { userId = '' } = signedInUser() ?? {}
  return ids.find((_id, index) => {
    const { success, data } = replies[index]!
    return success && holdsSent(data.entityMessage, { ...sent, createdBy: userId })
  }) ?? ''
}

/** Whether a stored record has what was sent. What the user may not read, nobody can compare. */
export function holdsSent(stored: readonly EntityField[], sent: Record<string, string>): boolean {
  const fields = new Map(stored.map(field => [field.fieldName, field]))
  return Object.entries(sent).every(([name, value]) => {
    const field = fields.get(name)
    return !field || !value || isSame(value, field.fieldValue ?? '') || isSame(value, field.label ?? '')
      || field.fieldValues?.map(({ fieldValue }) => fieldValue).join() === value
  })
}

/** Servers write numbers and days in their own way, and keep documents elsewhere. */
const isSame = (sent: string, stored: string) => sent === stored || sent.startsWith('{')
  || !!stored && Number(sent) === Number(stored)
  || /^\d{4}-\d\d/.test(sent) && !!stored && (stored.startsWith(sent) || sent.startsWith(stored))

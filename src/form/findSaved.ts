import type { FilterCondition } from '@/core/condition.ts'
import { onSessionReset, signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { onEvent } from '@/platform/index.ts'
import { advQuery } from '@/services/advQuery.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import '@/utils/changes.ts'
import { setupTime } from '@/utils/dates.ts'

/** Records that an answer named: no other save made them. */
const named = new Set<string>()

onEvent('recordChanged', ({ id }) => void (id && named.add(id)))
onSessionReset(() => named.clear())

type Values = Record<string, string>

/** A new record on its way to the server. */
export interface SentRecord {
  values: Values
  /** Those of its detail lines, where it is a document. */
  lines?: readonly Values[]
  /** When it went out. */
  at: number
}

/** Phones may tell another time than their server, and another zone's. */
const drift = 24 * 60 * 60_000

/**
 * The id of the new record whose save got no answer: the newest one that this user made since, that holds what was sent, and
 * that no answer named. Empty when it was not stored; null when nobody can say now, and the user was told.
 */
export async function findSaved(entity: string, { values, lines = [], at }: SentRecord): Promise<string | null> {
  const since: FilterCondition = { fieldName: 'createdOn', operator: '>=', value: setupTime(at - drift) }
  const newest = await advQuery({ entity, fields: 'createdOn', extra: [since], page: 1, size: 20, sort: { field: 'createdOn', ascending: false } })
  if (!newest.success) return tell(newest.msg)
  const ids = newest.data.data.map(({ id }) => id).filter(id => !named.has(id))
  const replies = await Promise.all(ids.map(id => req_genericEntityGetEntityData(entity, id)))
  const lost = replies.find(({ success, reason }) => !success && reason !== 'refused')
  if (lost) return tell(lost.msg)
  const { userId = '' } = signedInUser() ?? {}
  return ids.find((_id, index) => {
    const { success, data } = replies[index]!
    return success && holdsSent(data.entityMessage, { ...values, createdBy: userId }) && holdsLines(data.detail?.detailMessages ?? [], lines)
  }) ?? ''
}

/** Each sent line is a stored one of its own. */
function holdsLines(stored: readonly (readonly EntityField[])[], sent: readonly Values[]): boolean {
  const left = [...stored]
  return sent.every(values => left.splice(left.findIndex(line => holdsSent(line, values)) >>> 0, 1).length > 0)
}

/** Whether a stored record has what was sent. What the user may not read, nobody can compare. */
export function holdsSent(stored: readonly EntityField[], sent: Values): boolean {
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

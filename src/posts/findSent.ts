import { quoteLiteral } from '@/core/condition.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { req_GetQueryListViews } from '@/services/event/feed.ts'
import { setupTime } from '@/utils/dates.ts'

const drift = 5 * 60_000

/** When something may have arrived that was sent at a moment of this phone: phones and servers tell different times. */
export const arrivalOf = (since: number) => setupTime(since - drift)

/** Without a clear answer, nobody knows whether something was stored. */
export const isUnsure = ({ success, reason }: ResponseData) => !success && reason !== 'refused'

/** What the user wrote since then with these values, if it arrived: whoever sends it again looks first. */
export function findSent(entity: string, values: Record<string, string | number | undefined>, since: number) {
  const tests = Object.entries({ createdBy: signedInUser()?.userId, ...values })
    .flatMap(([name, value]) => value ? `(${name}=${quoteLiteral(value)})` : [])
  const criteria = [...tests, `(createdOn>${quoteLiteral(arrivalOf(since))})`].join(' and ')
  return req_GetQueryListViews(`${criteria} order by createdOn desc`, ['content', 'createdOn'], undefined, entity)
}

/** What went out without an answer, and when. */
export interface Attempt {
  unsureSince?: number
}

/** Sends what the user wrote, once: after an answer that got lost, the next try looks first whether it arrived. */
export async function sendOnce(
  attempt: Attempt, entity: string, values: Record<string, string | number | undefined>, send: () => Promise<ResponseData>,
): Promise<ResponseData> {
  if (attempt.unsureSince) {
    const found = await findSent(entity, values, attempt.unsureSince)
    if (!found.success) return found
    attempt.unsureSince = undefined
    if (found.data.data.length) return found
  }
  const now = Date.now()
  const reply = await send()
  if (isUnsure(reply)) attempt.unsureSince = now
  return reply
}

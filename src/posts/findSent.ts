import { quoteLiteral } from '@/core/condition.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { req_GetQueryListViews } from '@/services/event/feed.ts'
import { setupTime } from '@/utils/dates.ts'

/** Phones and servers tell different times. */
const drift = 5 * 60_000

/** Without a clear answer, nobody knows whether something was stored. */
export const isUnsure = ({ success, reason }: ResponseData) => !success && reason !== 'refused'

/** What the user wrote since then, if it arrived: whoever sends it again looks first. */
export function findSent(entity: string, content: string, since: number) {
  const { userId = '' } = signedInUser() ?? {}
  const tests = [`createdBy=${quoteLiteral(userId)}`, `content=${quoteLiteral(content)}`, `createdOn>${quoteLiteral(setupTime(since - drift))}`]
  const criteria = `${tests.map(test => `(${test})`).join(' and ')} order by createdOn desc`
  return req_GetQueryListViews(criteria, ['content', 'createdOn'], undefined, entity)
}

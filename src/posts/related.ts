import type { Draft } from './draft.ts'
import { application, entityOf } from './item.ts'
import { req_GetRelateRecordContentById } from '@/services/event/lookups.ts'

/** Applications of the other types concern no customer. */
const withCustomer: readonly string[] = [application.cost, application.quotation, application.contract]

/** Asks what the server keeps beside a related record, and whose record it is. A newer choice is left alone. */
export async function completeRelated(draft: Draft) {
  const { related, customer, kind, type } = draft
  if (!related || related.content) return
  const { success, data } = await req_GetRelateRecordContentById({ relateId: related.id, entity: entityOf(kind) })
  if (!success || draft.related !== related) return
  const { relateRecordContent: content, accountId, accountName } = data
  related.content = accountId ? `${content}|${accountName}` : content
  const concerns = kind !== 'Approval' || withCustomer.includes(type)
  if (accountId && concerns && draft.customer === customer) draft.customer = { id: accountId, name: accountName }
}

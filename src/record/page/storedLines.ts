import type { ResponseData } from '@/core/request/types.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

/** A detail line as the server has it. */
export interface StoredLine {
  id: string
  fields: readonly EntityField[]
}

/** Documents bring what the cards of their lines show. Whoever types a line sends it whole, and so has to know all of it. */
export async function readLines(entity: string, ids: readonly string[]): Promise<{ lines: StoredLine[]; failed?: ResponseData }> {
  const replies = await Promise.all(ids.map(id => req_genericEntityGetEntityData(entity, id)))
  const failed = replies.find(({ success }) => !success)
  return { failed, lines: failed ? [] : replies.map(({ data }, index) => ({ id: ids[index]!, fields: data.entityMessage })) }
}

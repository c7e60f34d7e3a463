import type { ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { type EntityField, type EntityRecordData, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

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

export async function readRecord(entity: string, id: string): Promise<ResponseData<EntityRecordData>> {
  const reply = await req_genericEntityGetEntityData(entity, id)
  if (reply.success) reply.data.entityMessage = reply.data.entityMessage.map(withoutPassword)
  return reply
}

/** Nobody reads a password, not even here. */
const withoutPassword = (field: EntityField): EntityField =>
  field.fieldName === 'password' ? { ...field, label: '******', fieldValue: '' } : field

export const lineId = (line: readonly EntityField[]) => line.find(({ entityId }) => entityId)?.fieldValue ?? ''

/** The lines that a document has by now; null when it could not be read, and the user was told. */
export async function lineIdsOf(entity: string, id: string): Promise<string[] | null> {
  const { success, data, msg } = await readRecord(entity, id)
  return success ? (data.detail?.detailMessages ?? []).map(lineId) : tell(msg)
}

type StoredDocument = { record: EntityRecordData; lines: StoredLine[]; failed?: undefined } | { failed: ResponseData }

/**
 * A record and its lines, as they are stored by now. Those that it had a while ago are asked for at once; it says itself
 * which of them are gone. The record itself may be on its way already.
 */
export async function readDocument(
  entity: string, id: string, lineEntity: string, had: readonly string[], reading = readRecord(entity, id),
): Promise<StoredDocument> {
  const early = new Map(had.map(line => [line, readLines(lineEntity, [line])]))
  const reply = await reading
  // Whoever shows it finds out, too.
  if (reply.reason === 'refused') recordChanged({ entity, id, how: 'updated' })
  if (!reply.success) return { failed: reply }
  const { data: record } = reply
  const ids = lineEntity ? record.detail?.detailMessages.map(lineId) ?? [] : []
  const replies = await Promise.all(ids.map(line => early.get(line) ?? readLines(lineEntity, [line])))
  const failed = replies.find(line => line.failed)?.failed
  return failed ? { failed } : { record, lines: replies.flatMap(({ lines }) => lines) }
}

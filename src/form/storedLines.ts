import type { ResponseData } from '@/core/request/types.ts'
import { type EntityField, type EntityRecordData, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'
import { idFields } from '@/utils/remember.ts'

export interface StoredLine {
  id: string
  /** Nothing, if it was not read: see `readDocument`. */
  fields: readonly EntityField[]
}

/** Documents bring only what the cards of their lines show. */
export async function readLines(entity: string, ids: readonly string[]): Promise<{ lines: StoredLine[]; failed?: ResponseData }> {
  const replies = await Promise.all(ids.map(id => req_genericEntityGetEntityData(entity, id)))
  const failed = replies.find(({ success }) => !success)
  return { failed, lines: failed ? [] : replies.map(({ data }, index) => ({ id: ids[index]!, fields: data.entityMessage })) }
}

export async function readRecord(entity: string, id: string): Promise<ResponseData<EntityRecordData>> {
  const reply = await req_genericEntityGetEntityData(entity, id)
  if (reply.success) {
    reply.data.entityMessage = reply.data.entityMessage.map(withoutPassword)
    if (reply.data.idFieldName) idFields.set(entity, reply.data.idFieldName)
  }
  return reply
}

const withoutPassword = (field: EntityField): EntityField =>
  field.fieldName === 'password' ? { ...field, label: '******', fieldValue: '' } : field

export const lineId = (line: readonly EntityField[]) => line.find(({ entityId }) => entityId)?.fieldValue ?? ''

/** The lines as their document has them. */
export const linesOf = ({ detail }: EntityRecordData): StoredLine[] =>
  (detail?.detailMessages ?? []).map(fields => ({ id: lineId(fields), fields }))

export interface StoredDocument {
  record: EntityRecordData
  lines: readonly StoredLine[]
  failed?: undefined
}

interface Asked {
  /** Lines that are asked for at once, together with the document that says which are still there. */
  lines?: readonly string[]
  /** Of these, nothing but whether they are still there has to be known. */
  unread?: readonly string[]
  reading?: ReturnType<typeof readRecord>
}

export async function readDocument(
  entity: string, id: string, lineEntity: string, { lines: asked = [], unread = [], reading = readRecord(entity, id) }: Asked,
): Promise<StoredDocument | { failed: ResponseData }> {
  const early = new Map(asked.map(line => [line, readLines(lineEntity, [line])]))
  const reply = await reading
  // Pages that show the record find out that it is gone.
  if (reply.reason === 'refused') recordChanged({ entity, id, how: 'updated' })
  if (!reply.success) return { failed: reply }
  const { data: record } = reply
  const replies = await Promise.all((lineEntity ? linesOf(record) : []).map(({ id: line }) =>
    early.get(line) ?? (unread.includes(line) ? { failed: undefined, lines: [{ id: line, fields: [] }] } : readLines(lineEntity, [line]))))
  const failed = replies.find(line => line.failed)?.failed
  return failed ? { failed } : { record, lines: replies.flatMap(({ lines }) => lines) }
}

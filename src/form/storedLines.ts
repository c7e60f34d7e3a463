import { presentTime } from './serverClock.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { type EntityField, type EntityRecordData, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

export interface StoredLine {
  id: string
  fields: readonly EntityField[]
  /** Its fields in the document that it was read with; absent where line or document may have changed again within that second. */
  summary?: readonly EntityField[]
}

/** Documents bring only what the cards of their lines show. Lines are sent whole, so a form has to know all of them. */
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

const withoutPassword = (field: EntityField): EntityField =>
  field.fieldName === 'password' ? { ...field, label: '******', fieldValue: '' } : field

export const lineId = (line: readonly EntityField[]) => line.find(({ entityId }) => entityId)?.fieldValue ?? ''

/** The lines as their document has them. */
export const linesOf = ({ detail }: EntityRecordData): StoredLine[] =>
  (detail?.detailMessages ?? []).map(fields => ({ id: lineId(fields), fields }))

export interface StoredDocument {
  record: EntityRecordData
  lines: StoredLine[]
  failed?: undefined
}

interface Before {
  /** Lines that it had before. They are asked for at once, together with the document that says which are still there. */
  had?: readonly string[]
  /** What was read last. Of its lines, those that nobody has changed since are not asked for again. */
  last?: StoredDocument
  reading?: ReturnType<typeof readRecord>
}

export async function readDocument(
  entity: string, id: string, lineEntity: string, { had = [], last, reading = readRecord(entity, id) }: Before,
): Promise<StoredDocument | { failed: ResponseData }> {
  const askedAt = presentTime()
  const early = new Map(last ? [] : had.map(line => [line, readLines(lineEntity, [line])]))
  const reply = await reading
  // Pages that show the record find out that it is gone.
  if (reply.reason === 'refused') recordChanged({ entity, id, how: 'updated' })
  if (!reply.success) return { failed: reply }
  const { data: record } = reply
  // Formulas of a document may change each of its lines.
  const held = last && isAsOld(last.record.entityMessage, record.entityMessage) ? last.lines : []
  const replies = await Promise.all((lineEntity ? record.detail?.detailMessages ?? [] : []).map(async summary => {
    const line = lineId(summary)
    const unchanged = held.find(each => each.id === line && isUnchanged(each, summary))
    if (unchanged) return { lines: [unchanged] }
    const { lines, failed } = await (early.get(line) ?? readLines(lineEntity, [line]))
    const isSettled = [record.entityMessage, lines[0]?.fields ?? []].every(fields => isBefore(modifiedOn(fields), askedAt))
    return { lines: isSettled ? lines.map(read => ({ ...read, summary })) : lines, failed }
  }))
  const failed = replies.find(line => line.failed)?.failed
  return failed ? { failed } : { record, lines: replies.flatMap(({ lines }) => lines) }
}

const modifiedOn = (fields: readonly EntityField[]) => fields.find(({ fieldName }) => fieldName === 'modifiedOn')?.fieldValue

const isAsOld = (before: readonly EntityField[], now: readonly EntityField[]) => !!modifiedOn(now) && modifiedOn(before) === modifiedOn(now)

/** Some servers write no seconds. */
const isBefore = (time = '', moment: string) => time < moment.slice(0, time.length)

/** Sums of other records change a line, too, and leave its time alone. */
const isUnchanged = ({ fields, summary = [] }: StoredLine, now: readonly EntityField[]) =>
  isAsOld(fields, now) && valuesIn(summary) === valuesIn(now)

const valuesIn = (fields: readonly EntityField[]) => JSON.stringify(fields.map(({ fieldValue }) => fieldValue))

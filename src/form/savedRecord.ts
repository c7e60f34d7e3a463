/*
 * Finds out whether a record that was sent is among those the server has stored. `find` lists the
 * user's newest records of one entity as candidates, and `read` loads one of them and compares it
 * field by field and line by line with what was sent. A candidate that holds the sent content
 * comes back unchanged; one that differs gets `otherWords`, so that the user can judge it. The
 * comparison is lenient about how values are written.
 */
import type { EntryKind, FoundEntry } from './sendOnce.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { mapReply, ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { advQuery, equals } from '@/services/advQuery.ts'
import { type EntityField, type EntityRecordData, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

type Values = Record<string, string>

export interface SentRecord {
  values: Values
  lines?: readonly Values[]
}

export const savedRecord = (entity: string): EntryKind<SentRecord> => ({
  async find(_sent, since) {
    const made: FilterCondition[] = [
      { fieldName: 'createdOn', operator: '>=', value: since }, equals('createdBy', signedInUser()?.userId ?? ''),
    ]
    // Newest first and one page only: a record with 20 newer ones by the same user after `since`
    // is not among the candidates.
    const newest = await advQuery({ entity, fields: 'createdOn', extra: made, page: 1, size: 20, sort: { field: 'createdOn', ascending: false } })
    return mapReply(newest, ({ data }) => data.map(({ id, createdOn }) => ({ id, createdOn: String(createdOn ?? '') })))
  },
  async read(entry, sent) {
    const reply = await req_genericEntityGetEntityData(entity, entry.id)
    // The user can read whatever they made.
    if (reply.reason === 'refused') return new ResponseData<null>().setData(null)
    return mapReply(reply, record => compareRecord(entry, record, sent))
  },
})

const compareRecord = (entry: FoundEntry, record: EntityRecordData, sent: SentRecord): FoundEntry =>
  holdsRecord(record, sent) ? entry : { ...entry, otherWords: firstWords(record.entityMessage, sent.values) }

/** Enough for the user to recognise the record. */
export function firstWords(stored: readonly EntityField[], sent: Values): string {
  const fields = new Map(stored.map(field => [field.fieldName, field]))
  // Absent and empty fields drop out before the cut, so the three words are the first three that
  // have text, in the order of the sent names. A label goes before the raw value.
  return Object.keys(sent).flatMap(name => fields.get(name)?.label || fields.get(name)?.fieldValue || []).slice(0, 3).join('，')
}

const holdsRecord = ({ entityMessage, detail }: EntityRecordData, { values, lines = [] }: SentRecord): boolean =>
  holdsSent(entityMessage, values) && holdsLines(detail?.detailMessages ?? [], lines)

/** Each stored line stands for one sent line only. */
function holdsLines(stored: readonly (readonly EntityField[])[], sent: readonly Values[]): boolean {
  const left = [...stored]
  // Without a match, `findIndex` gives -1, which `>>> 0` turns into 4294967295: past the end, so
  // `splice` removes nothing and the check fails. A plain -1 would remove the last line and pass
  // for a match. Stored lines that are left over do no harm.
  return sent.every(values => left.splice(left.findIndex(line => holdsSent(line, values)) >>> 0, 1).length > 0)
}

/** What the user may not read, or the server keeps elsewhere, cannot be compared, and counts as equal. */
export function holdsSent(stored: readonly EntityField[], sent: Values): boolean {
  const fields = new Map(stored.map(field => [field.fieldName, field]))
  return Object.entries(sent).every(([name, value]) => {
    const field = fields.get(name)
    // A field with several values is compared as one text: the values '1' and '2' equal a sent
    // '1,2', in that order only.
    return !field || !value || value.startsWith('{') || readsSame(value, field.fieldValue ?? '') || readsSame(value, field.label ?? '')
      || field.fieldValues?.map(({ fieldValue }) => fieldValue).join() === value
  })
}

/** Servers write numbers and days in their own way. */
export const readsSame = (sent: string, stored: string) => sent === stored
  || !!sent && !!stored && Number(sent) === Number(stored)
  || isRounded(sent, stored)
  || /^\d{4}-\d\d/.test(sent) && !!stored && (stored.startsWith(sent) || sent.startsWith(stored))

/**
 * Counts from two decimals on: '12.345' gives 3, but '12.5' and '12' give 0.
 */
const decimalsOf = (text: string) => /^-?\d*\.(\d{2,})$/.exec(text)?.[1]!.length ?? 0

/** Amounts are stored with two decimals, other numbers with some more, however many were typed. */
function isRounded(sent: string, stored: string): boolean {
  const kept = decimalsOf(stored)
  // A sent '12.345' matches a stored '12.35' as well as '12.34': each is 0.005 away, less than the
  // 0.01 that two kept decimals allow. So rounding and cutting off both pass.
  return kept > 0 && decimalsOf(sent) > kept && Math.abs(Number(sent) - Number(stored)) < 10 ** -kept
}

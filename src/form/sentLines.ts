import { valuesOf } from './controls.ts'
import type { Form } from './form.ts'
import type { FormLine } from './lines.ts'
import { lineSummary } from './lineSummary.ts'
import { continueFrom } from './merge.ts'
import { firstWords, holdsSent } from './savedRecord.ts'
import { type Attempt, type EntryKind, findArrived, type FoundEntry } from './sendOnce.ts'
import type { StoredLine } from './storedLines.ts'
import { isUnanswered, ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { notice } from '@/platform/index.ts'
import { req_detelt } from '@/services/universal/records.ts'

interface LineContent {
  /** As the server got them. */
  values: Record<string, string>
  /** As the form held them. */
  held: Record<string, string>
}

/** A new line of a document, of which nobody knows whether it arrived. */
export interface SentLine extends Attempt<LineContent> {
  line: FormLine
}

export interface TypedDocument extends Form {
  readonly lines: { readonly entity: string; readonly list: readonly FormLine[] }
  /** The lines that the record had when it was read last; absent for one that this form made. */
  knownLines?: readonly StoredLine[]
  sentLines: readonly SentLine[]
}

export async function sendLines<Reply extends ResponseData>(
  form: TypedDocument, lines: readonly FormLine[], valuesIn: (line: FormLine) => LineContent['values'], send: () => Promise<Reply>,
): Promise<Reply> {
  const contents = lines.map((line): LineContent => ({ values: valuesIn(line), held: valuesOf(line.controls) }))
  const sentAt = Date.now()
  const reply = await send()
  const endedAt = Date.now()
  if (isUnanswered(reply)) {
    form.sentLines = lines.map((line, index) => ({ line, lost: { content: contents[index]!, sentAt, endedAt } }))
  }
  return reply
}

/**
 * Finds `sentLines` among the stored ones, so that they are not made again. Null when nobody can say now, and the user knows that.
 */
export async function findSentLines(form: TypedDocument, stored: readonly StoredLine[]): Promise<true | null> {
  const { lines, sentLines, knownLines } = form
  const kind: EntryKind<LineContent> = {
    async find({ values }) {
      const known = [...knownLines ?? [], ...lines.list, ...sentLines.map(({ line }) => line)].map(({ id }) => id)
      const own = stored.filter(({ id, fields }) =>
        !known.includes(id) && holdsSent(fields, { createdBy: signedInUser()?.userId ?? '' }))
      const missing = sentLines.flatMap(({ lost }) => lost ? [lost.content.values] : [])
      // This form made the document: if there are as many lines as were sent, they are these, whatever colleagues changed in
      // them.
      const areAllCorrected = !knownLines && own.length === missing.length
        && !own.some(({ fields }) => missing.some(each => holdsSent(fields, each)))
      return new ResponseData<FoundEntry[]>().setData(own.toReversed().map(({ id, fields }) => ({
        id,
        createdOn: knownLines && fields.find(({ fieldName }) => fieldName === 'createdOn')?.fieldValue,
        otherWords: areAllCorrected || holdsSent(fields, values) ? undefined : firstWords(fields, values),
      })))
    },
  }
  for (const isUncorrected of [true, false]) {
    for (const sent of sentLines) {
      const arrived = await findArrived(sent, kind, isUncorrected)
      if (arrived === null) return null
      if (!arrived) continue
      sent.line.id = arrived.id
      continueFrom(sent.line.controls, arrived.content.held)
    }
  }
  for (const { line } of sentLines) {
    if (lines.list.includes(line) || !stored.some(({ id }) => id === line.id)) continue
    if (!await deleteSent(lines.entity, line.id, lineSummary(line.controls).name || '明细')) return null
  }
  form.sentLines = []
  return true
}

/**
 * Deletes what the user has taken out of the form, but the server has stored. Null when that failed, and the user knows why.
 */
export async function deleteSent(entity: string, id: string, name: string): Promise<true | null> {
  const { success, reason, msg } = await req_detelt(entity, id)
  if (!success && reason !== 'refused') return tell(msg)
  // Visitors may not delete.
  if (!success) await notice(`${name}已经保存，未能删除`)
  return true
}

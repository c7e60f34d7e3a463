import { valuesOf } from './controls.ts'
import type { Form } from './form.ts'
import type { FormLine } from './lines.ts'
import { lineSummary } from './lineSummary.ts'
import { isSent } from './lostEntries.ts'
import { continueFrom } from './merge.ts'
import { firstWords, holdsSent } from './sameContent.ts'
import type { StoredLine } from './storedLines.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { notice } from '@/platform/index.ts'
import { req_detelt } from '@/services/universal/records.ts'

/** A new line of a document, of which nobody knows whether it arrived, or under which id. */
export interface SentLine {
  line: FormLine
  /** As the server got them. */
  values: Record<string, string>
  /** As the form held them. */
  held: Record<string, string>
}

export interface TypedDocument extends Form {
  readonly lines: { readonly entity: string; readonly list: readonly FormLine[] }
  /** The lines that the record had when it was read last; absent for one that this form made. */
  knownLines?: readonly StoredLine[]
  sentLines: readonly SentLine[]
}

export const sentLines = (lines: readonly FormLine[], valuesIn: (line: FormLine) => SentLine['values']): SentLine[] =>
  lines.map(line => ({ line, values: valuesIn(line), held: valuesOf(line.controls) }))

/**
 * Finds `sentLines` among the stored ones, so that they are not made again. Null when nobody can say now, and the user knows that.
 */
export async function findSentLines(form: TypedDocument, stored: readonly StoredLine[]): Promise<true | null> {
  const { lines, knownLines } = form
  const known = [...knownLines ?? [], ...lines.list, ...form.sentLines.map(({ line }) => line)].map(({ id }) => id)
  const own = stored.filter(({ id, fields }) => !known.includes(id) && holdsSent(fields, { createdBy: signedInUser()?.userId ?? '' }))
  const take = ({ line, held }: SentLine, found: StoredLine) => {
    own.splice(own.indexOf(found), 1)
    line.id = found.id
    continueFrom(line.controls, held)
  }

  const missing = form.sentLines.filter(({ line }) => !line.id)
  for (const sent of missing) {
    const equal = own.find(({ fields }) => holdsSent(fields, sent.values))
    if (equal) take(sent, equal)
  }
  const corrected = missing.filter(({ line }) => !line.id)
  // A document that this form made has no other lines of this user, whatever colleagues changed in them.
  const areAll = !knownLines && own.length === corrected.length
  for (const sent of corrected) {
    const found = areAll ? own[0] : await askWhich(own, sent)
    if (found === null) return null
    if (found) take(sent, found)
  }

  for (const { line } of form.sentLines) {
    if (lines.list.includes(line) || !stored.some(({ id }) => id === line.id)) continue
    if (!await deleteSent(lines.entity, line.id, lineSummary(line.controls).name || '明细')) return null
  }
  form.sentLines = []
  return true
}

async function askWhich(lines: readonly StoredLine[], { values }: SentLine): Promise<StoredLine | undefined | null> {
  for (const line of lines) {
    const createdOn = line.fields.find(({ fieldName }) => fieldName === 'createdOn')?.fieldValue
    const isIt = await isSent(createdOn, firstWords(line.fields, values))
    if (isIt !== false) return isIt && line
  }
  return undefined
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

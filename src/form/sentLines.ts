import { noticeAt, tellAt } from './atPage.ts'
import { valuesOf } from './controls.ts'
import type { Form } from './form.ts'
import type { FormLine } from './lines.ts'
import { lineSummary } from './lineSummary.ts'
import { continueFrom } from './merge.ts'
import { holdsSent } from './sameContent.ts'
import type { StoredLine } from './storedLines.ts'
import { signedInUser } from '@/core/session.ts'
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

/** Finds `sentLines` among the stored ones, so that they are not made again. Null when that failed, and the user knows why. */
export async function findSentLines(form: TypedDocument, stored: readonly StoredLine[]): Promise<true | null> {
  const { lines, knownLines = [], sentLines: sent } = form
  const known = [...knownLines, ...lines.list, ...sent.map(({ line }) => line)].map(({ id }) => id)
  const own = stored.filter(({ id, fields }) => !known.includes(id) && holdsSent(fields, { createdBy: signedInUser()?.userId ?? '' }))
  const missing = sent.filter(({ line }) => !line.id)
  const take = (each: SentLine, found: StoredLine) => {
    own.splice(own.indexOf(found), 1)
    missing.splice(missing.indexOf(each), 1)
    each.line.id = found.id
    continueFrom(each.line.controls, each.held)
  }

  for (const each of [...missing]) {
    const equal = own.find(({ fields }) => holdsSent(fields, each.values))
    if (equal) take(each, equal)
  }
  // Colleagues may have corrected the others.
  if (own.length === missing.length) for (const each of [...missing]) take(each, own[0]!)

  // The user has taken these out of the form since.
  for (const { line } of sent) {
    if (lines.list.includes(line) || !stored.some(({ id }) => id === line.id)) continue
    const { success, reason, msg } = await req_detelt(lines.entity, line.id)
    if (!success && reason !== 'refused') return tellAt(form.page, msg)
    // Visitors may not delete.
    if (!success) await noticeAt(form.page, `${lineSummary(line.controls).name || '明细'}已经保存，未能删除`)
  }
  form.sentLines = []
  return true
}

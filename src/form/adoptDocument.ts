import { noticeAt, tellAt } from './atPage.ts'
import { learnBelongings } from './belongings.ts'
import { isChanged } from './controls.ts'
import type { FormLine } from './lines.ts'
import { adoptStored } from './merge.ts'
import { findSentLines, type TypedDocument } from './sentLines.ts'
import type { StoredDocument } from './storedLines.ts'
import type { ResponseData } from '@/core/request/types.ts'
import type { FormControl } from '@/fields/control.ts'
import type { EntityField } from '@/services/universal/records.ts'

interface AdoptionWays {
  read(): Promise<StoredDocument | { failed: ResponseData }>
  /** What the user has to know about lines that somebody else deleted. */
  goneText(lines: readonly FormLine[]): string | undefined
  /** Answers what the user has to know about a line that is brought up to what is stored. */
  adoptLine(line: FormLine, stored: readonly EntityField[]): string[]
}

/**
 * Brings a form and its lines up to what is stored by now, with what follows from that. Answers what the user has to know of it;
 * null when nobody can say what is stored, and they were told.
 */
export async function adoptDocument(form: TypedDocument, ways: AdoptionWays): Promise<string[] | null> {
  const stored = await ways.read()
  if (stored.failed) return tellAt(form.page, stored.failed.msg)
  const { record: { entityMessage }, lines } = stored
  // Colleagues go on while the user reads, and answers: after that, all is read anew.
  if (form.sentLines.length) return await findSentLines(form, lines) && adoptDocument(form, ways)

  const gone = form.lines.list.filter(({ id }) => id && !lines.some(line => line.id === id))
  const loss = gone.length ? ways.goneText(gone) : undefined
  // The others move up only then: a number names the line that the user sees it on.
  if (loss) await noticeAt(form.page, loss)
  for (const { remove } of form.groups) gone.forEach(remove)
  if (loss) return adoptDocument(form, ways)

  if (!await learnBelongings(form, entityMessage, lines)) return null
  const had = form.knownLines && [...form.knownLines, ...form.lines.list].map(({ id }) => id)
  const added = lines.filter(({ id }) => had && !had.includes(id)).length
  form.knownLines = lines
  const textOf = (name: string) => entityMessage.find(({ fieldName }) => fieldName === name)?.fieldValue
  const chosen = form.controls().filter(({ type, name, sentBefore }) => type === 'reference' && textOf(name) && textOf(name) !== sentBefore)
  const news = [
    // The same order brought its lines to both.
    ...added ? chosen.filter(({ name, g_fieldValue }) => textOf(name) === g_fieldValue).flatMap(order => dropBrought(form, order, added)) : [],
    ...adoptStored(form, entityMessage),
    // An order that goes may have brought them: only the user can tell.
    ...added && chosen.some(isChanged) ? [`同事新增的${added}条明细仍然保留，请保存后核对`] : [],
    ...form.lines.list.flatMap(line => ways.adoptLine(line, lines.find(({ id }) => id === line.id)?.fields ?? [])),
  ]
  await form.settle()
  return news
}

/** Drops the lines that a record brought. Answers what the user has to know, if they had made others of them than the colleague. */
function dropBrought({ lines, groups }: TypedDocument, record: FormControl, count: number): string[] {
  const brought = lines.list.filter(({ id, controls }) => !id && controls.some(({ filledBy }) => filledBy === record))
  const isOther = brought.length !== count || brought.some(({ controls }) => controls.some(control => !control.filledBy && isChanged(control)))
  for (const { remove } of groups) brought.forEach(remove)
  return brought.length && isOther ? [`同事已选择同一${record.label}，明细以同事的为准，您在其中的修改没有保存`] : []
}

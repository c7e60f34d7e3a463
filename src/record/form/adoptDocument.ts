import { readDocument, type StoredLine } from '@/form/storedLines.ts'
import type { OpenForm } from './openForm.ts'
import { findSentLines } from './sentLines.ts'
import { adoptLine, numbersWith, renewNumbers } from './serialNumbers.ts'
import { tell } from '@/core/tell.ts'
import { learnBelongings } from '@/form/belongings.ts'
import { isChanged } from '@/form/controls.ts'
import type { FormLine } from '@/form/lines.ts'
import { adoptStored } from '@/form/merge.ts'
import { notice, whileLoading } from '@/platform/index.ts'

/**
 * Brings a form up to the record and the lines that are stored by now, with what follows from that. Null when nobody can say
 * what is stored, and the user knows that.
 */
export async function adoptDocument(form: OpenForm, last = form.adopted): Promise<true | null> {
  const { entity, storedId, lines } = form
  if (!storedId) return true
  const had = lines.list.flatMap(({ id }) => id || [])
  const [stored, layout] = await whileLoading('正在提交', () => Promise.all([
    readDocument(entity, storedId, lines.entity, { had, last }), renewNumbers(form.layout!, entity, storedId),
  ]))
  if (stored.failed) return tell(stored.failed.msg)
  if (!layout.success) return tell(layout.msg)
  // Colleagues go on while the user reads, and answers.
  if (form.sentLines.length) return await findSentLines(form, stored.lines) && adoptDocument(form, stored)
  if (await dropLines(form, stored.lines)) return adoptDocument(form, stored)

  if (!await learnBelongings(form, stored.record.entityMessage, stored.lines)) return null

  form.idField = stored.record.idFieldName
  form.knownLines = stored.lines.map(({ id }) => id)
  const news = stored.lines.filter(line => !form.adopted?.lines.includes(line))
  form.adopted = stored
  const numbers = stored.lines.length === 1 ? numbersWith(layout.data) : ''
  const losses = [
    ...adoptStored(form, stored.record.entityMessage),
    ...lines.list.flatMap(line => {
      const { fields = [] } = news.find(({ id }) => id === line.id) ?? {}
      return adoptLine(form, line, fields, numbers).map(loss => `${namesOf(form, [line])}的${loss}`)
    }),
  ]
  await form.settle()
  if (!losses.length) return true
  await notice(losses.join('\n'))
  return adoptDocument(form)
}

/** What a colleague deleted is gone. True when the user had to be told. */
async function dropLines(form: OpenForm, stored: readonly StoredLine[]): Promise<boolean> {
  const { lines } = form
  const gone = lines.list.filter(({ id }) => id && !stored.some(line => line.id === id))
  const typed = gone.filter(({ controls }) => controls.some(control => !control.access && isChanged(control)))
  // The others move up only then: a number names the line that the user sees it on.
  if (typed.length) await notice(`${namesOf(form, typed)}已被同事删除，您在其中的修改没有保存`)
  gone.forEach(lines.remove)
  return typed.length > 0
}

const namesOf = ({ lines }: OpenForm, some: readonly FormLine[]) =>
  some.map(line => `${lines.title}${lines.list.indexOf(line) + 1}`).join('、')

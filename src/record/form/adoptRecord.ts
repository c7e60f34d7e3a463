import type { OpenForm } from './openForm.ts'
import { adoptLine, numbersWith, renewNumbers } from './serialNumbers.ts'
import { adoptDocument } from '@/form/adoptDocument.ts'
import { isChanged } from '@/form/controls.ts'
import type { FormLine } from '@/form/lines.ts'
import { readDocument } from '@/form/storedLines.ts'
import { notice, whileLoading } from '@/platform/index.ts'

export async function adoptRecord(form: OpenForm): Promise<true | null> {
  const { entity, storedId, lines } = form
  if (!storedId) return true
  const namesOf = (some: readonly FormLine[]) => some.map(line => `${lines.title}${lines.list.indexOf(line) + 1}`).join('、')
  let numbers = ''
  const news = await adoptDocument(form, {
    async read() {
      const had = lines.list.flatMap(({ id }) => id || [])
      const [stored, layout] = await whileLoading('正在提交', () => Promise.all([
        readDocument(entity, storedId, lines.entity, { had, last: form.lastRead }), renewNumbers(form.layout!, entity, storedId),
      ]))
      if (stored.failed) return stored
      if (!layout.success) return { failed: layout }
      numbers = stored.lines.length === 1 ? numbersWith(layout.data) : ''
      form.idField = stored.record.idFieldName
      return form.lastRead = stored
    },
    goneText(gone) {
      const typed = gone.filter(({ controls }) => controls.some(control => !control.access && isChanged(control)))
      return typed.length ? `${namesOf(typed)}已被同事删除，您在其中的修改没有保存` : undefined
    },
    adoptLine(line, changed) {
      // A layout may bring other numbers, though its only line says nothing of that.
      const stored = numbers && line.id ? form.lastRead!.lines[0]!.fields : changed
      return adoptLine(form, line, stored, numbers).map(loss => `${namesOf([line])}的${loss}`)
    },
  })
  if (!news?.length) return news && true
  await notice(news.join('\n'))
  return adoptRecord(form)
}

import type { OpenForm } from './openForm.ts'
import { adoptLine, numbersWith, renewNumbers } from './serialNumbers.ts'
import type { FormControl } from '@/fields/control.ts'
import { adoptDocument } from '@/form/adoptDocument.ts'
import { isChanged } from '@/form/controls.ts'
import type { FormLine } from '@/form/lines.ts'
import { readDocument } from '@/form/storedLines.ts'
import { notice, whileLoading } from '@/platform/index.ts'

/** The user changed it, or took back what a save without an answer may have stored. */
const mayDiffer = (control: FormControl) => isChanged(control) || control.sentInVain !== undefined

export async function adoptRecord(form: OpenForm): Promise<true | null> {
  const { entity, storedId, lines } = form
  if (!storedId) return true
  const namesOf = (some: readonly FormLine[]) => some.map(line => `${lines.title}${lines.list.indexOf(line) + 1}`).join('、')
  let numbers = ''
  const news = await adoptDocument(form, {
    async read() {
      const [stored, layout] = await whileLoading('正在提交', () => Promise.all([
        readDocument(entity, storedId, lines.entity, {
          lines: lines.list.flatMap(({ id, controls }) => id && controls.some(mayDiffer) ? id : []),
          unread: [...form.knownLines ?? [], ...lines.list].map(({ id }) => id),
        }),
        renewNumbers(form.layout!, entity, storedId),
      ]))
      if (stored.failed) return stored
      if (!layout.success) return { failed: layout }
      numbers = stored.lines.length === 1 ? numbersWith(layout.data) : ''
      form.idField = stored.record.idFieldName
      return stored
    },
    goneText(gone) {
      const typed = gone.filter(({ controls }) => controls.some(control => !control.access && isChanged(control)))
      return typed.length ? `${namesOf(typed)}已被同事删除，您在其中的修改没有保存` : undefined
    },
    adoptLine: (line, stored) => adoptLine(form, line, stored, numbers).map(loss => `${namesOf([line])}的${loss}`),
  })
  if (!news?.length) return news && true
  await notice(news.join('\n'))
  return adoptRecord(form)
}

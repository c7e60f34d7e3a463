/*
 * Brings an open form up to what is stored by now and tells the user what that changed.
 * adoptRecord hands adoptDocument three callbacks: one reads, one words the loss of deleted lines,
 * one merges a line. It then shows the news and starts over, until a round brings none. The result
 * is true when the form is up to date, and null when the round failed or the user must first check
 * typed numbers.
 */
import type { OpenForm } from './openForm.ts'
import { renewNumbers, withNumbers } from './serialNumbers.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText, showField, typeOf } from '@/fields/fieldType.ts'
import { adoptDocument } from '@/form/adoptDocument.ts'
import { noticeAt, whileLoadingAt } from '@/form/atPage.ts'
import { isChanged, isSent, valuesOf } from '@/form/controls.ts'
import type { FormLine } from '@/form/lines.ts'
import { adoptStored } from '@/form/merge.ts'
import { readDocument } from '@/form/storedLines.ts'

/**
 * The field that points to the parent is kept even if isSent says no, but only in the header: a
 * line may have a field of the same name.
 */
export const sentControls = ({ family, purpose, parent }: OpenForm, controls: readonly FormControl[], inLine: boolean) =>
  controls.filter(control => isSent(control) || !inLine && control.name === parent?.field || family.form.sendsLocked?.(control, purpose, inLine))

/** The user changed it, or took back what a save without an answer may have stored. */
const mayDiffer = (control: FormControl) => isChanged(control) || control.sentInVain !== undefined

export async function adoptRecord(form: OpenForm): Promise<true | null> {
  const { entity, storedId, lines } = form
  if (!storedId) return true
  // Numbers come from the position in the list, so a line must still be in it when it is named;
  // indexOf would give -1 for a removed one, and the text would say 0.
  const namesOf = (some: readonly FormLine[]) => some.map(line => `${lines.title}${lines.list.indexOf(line) + 1}`).join('、')
  let isUnseen = false
  const news = await adoptDocument(form, {
    async read() {
      // `lines` names the stored lines with something to send that may differ; new lines have no
      // id and drop out.
      const [stored, layout] = await whileLoadingAt(form.page, '正在提交', () => Promise.all([
        readDocument(entity, storedId, lines.entity, {
          lines: lines.list.flatMap(({ id, controls }) => id && sentControls(form, controls, true).some(mayDiffer) ? id : []),
          unread: [...form.knownLines ?? [], ...lines.list].map(({ id }) => id),
        }),
        renewNumbers(form, form.layout!, storedId),
      ]))
      if (stored.failed) return stored
      if (!layout.success) return { failed: layout }
      // Set only after both requests succeeded, so a failed read leaves the form's idField as it
      // was.
      form.idField = stored.record.idFieldName
      return { ...stored, lines: withNumbers(form, layout.data, stored.lines) }
    },
    goneText(gone) {
      // Changes in fields with an access setting do not count as typed, so their loss is not
      // reported.
      const typed = gone.filter(({ controls }) => controls.some(control => !control.access && isChanged(control)))
      return typed.length ? `${namesOf(typed)}已被同事删除，您在其中的修改没有保存` : undefined
    },
    adoptLine(line, stored) {
      const counted = line.controls.filter(({ to, name }) => to === 'Product' || name === 'c__danwei')
      // Must be taken before adoptStored merges the stored values, or there would be no old
      // product or unit to compare with.
      const before = valuesOf(counted)
      const news = adoptStored(form, stored, line.key)
      // What was typed for one product, or unit, is not taken for another.
      const other = counted.find(control => sentText(control) !== before[control.name])
      // If a colleague changes the unit while the user has typed a quantity, that quantity is
      // listed for checking, with the value last saved if there is one.
      const numbers = !other ? [] : line.controls.filter(isTypedNumber)
        .map(({ label, sentBefore }) => sentBefore ? `${label}（目前保存的是${sentBefore}）` : label)
      // Stays true once set, so a later line without such numbers cannot clear it.
      isUnseen ||= numbers.length > 0
      if (numbers.length) news.push(`${other!.label}已被同事更换为${showField(other!).text || '空'}，请核对您填写的${numbers.join('、')}后再次保存`)
      return news.map(text => `${namesOf([line])}的${text}`)
    },
  })
  // Null passes through as null; an empty list becomes true.
  if (!news?.length) return news && true
  await noticeAt(form.page, news.join('\n'))
  // More may have been stored while the notice was open, hence another round. Null instead leaves
  // the typed numbers for the user to check.
  return isUnseen ? null : adoptRecord(form)
}

/** Serial numbers name each piece, in whatever unit. */
const isTypedNumber = (control: FormControl) =>
  !control.access && !!typeOf(control).isNumber && control.productId === undefined && isChanged(control)

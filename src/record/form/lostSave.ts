import { readRecord } from '../page/storedLines.ts'
import type { OpenForm } from './openForm.ts'
import type { SavedForm } from './saveForm.ts'
import { sentControls, valuesOf } from './sentValues.ts'
import { tell } from '@/core/tell.ts'
import { findSaved, type SentRecord } from '@/form/findSaved.ts'
import type { FormLine } from '@/form/lines.ts'
import { notice, whileLoading } from '@/platform/index.ts'
import { recordChanged } from '@/utils/changes.ts'

/** What went out, while nobody knows what became of it. */
export interface SentForm extends Pick<SentRecord, 'values' | 'at'> {
  /** Those that were new. */
  lines: readonly { line: FormLine; values: Record<string, string> }[]
  /** The lines that the document had before. */
  before: readonly string[]
  /** The record that the user chose to overwrite. */
  other?: Pick<OpenForm, 'storedId' | 'idField'>
  /** All of it, to see whether the user has typed since. */
  content: string
}

export const allSent = (form: OpenForm) => JSON.stringify([undefined, ...form.lines.list.map(({ key }) => key)].map(line =>
  valuesOf(sentControls(form, form.controls(line), line !== undefined), line !== undefined)))

/** Another record has none of them yet. */
export const newLines = (form: OpenForm, isOther: boolean): SentForm['lines'] => form.lines.list.filter(({ id }) => isOther || !id)
  .map(line => ({ line, values: valuesOf(sentControls(form, line.controls, true), true) }))

const checking = '正在核对'

/** The new record that a save without an answer may have made. */
export const lostRecord = (entity: string, { lines, ...sent }: SentForm) =>
  whileLoading(checking, () => findSaved(entity, { ...sent, lines: lines.map(({ values }) => values) }))

/**
 * Looks what became of a save without an answer, before anything is sent again. Undefined when there is still something to
 * save, null when nobody can say now, and the user was told.
 */
export async function settleLost(form: OpenForm, sent: SentForm): Promise<SavedForm | null | undefined> {
  const { entity, step, storedId, purpose } = form
  const isSame = allSent(form) === sent.content
  if (step) {
    const { success, data: isDone, msg } = await whileLoading(checking, step.isDone)
    if (!success) return tell(msg)
    // Some make several records before they are done, such as payments.
    const id = isDone || purpose === 'edit' ? '' : await lostRecord(entity, sent)
    if (id === null) return null
    if (!isDone && !id) return undefined
    if (id) recordChanged({ entity, id, how: 'created' })
    if (!isSame) await notice('这一步已经保存，此后的修改没有保存')
    return { id, how: 'updated' }
  }
  if (sent.other) {
    // From now on the form changes that record, which has none of its lines unless they arrived.
    Object.assign(form, sent.other, { overwrites: true })
    for (const line of form.lines.list) line.id = ''
    return undefined
  }
  // An edit may go out twice; its new lines are found as the document is read anew.
  if (storedId) return undefined

  const id = await lostRecord(entity, sent)
  if (!id) return id === null ? null : undefined
  if (isSame) {
    recordChanged({ entity, id, how: 'created' })
    return { id, how: 'created' }
  }
  const { success, data, msg } = await readRecord(entity, id)
  if (!success) return tell(msg)
  // From now on the form changes that record: what was typed since is new in it.
  Object.assign(form, { storedId: id, idField: data.idFieldName })
  for (const control of form.controls()) control.sentBefore = sent.values[control.name] ?? control.sentBefore
  return undefined
}

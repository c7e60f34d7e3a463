import { settings } from '../entity/entities.ts'
import { adoptRecord, sentControls } from './adoptRecord.ts'
import type { OpenForm } from './openForm.ts'
import { isInherited, parentApart } from './parentRecord.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { isUnanswered, type ResponseData } from '@/core/request/types.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, typeOf } from '@/fields/fieldType.ts'
import { noticeAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { isChanged, sentInLine, shownWords, valuesOf } from '@/form/controls.ts'
import type { FormLine } from '@/form/lines.ts'
import { continueFrom, sendChanges } from '@/form/merge.ts'
import { checkAt, findMistakes } from '@/form/mistakes.ts'
import { changedSince, tellLooking } from '@/form/entryNews.ts'
import { goOut, mayGoOut } from '@/form/goOut.ts'
import { actOn } from '@/form/lastAct.ts'
import type { SentContent } from '@/form/sameContent.ts'
import { type SentLine, sentLines } from '@/form/sentLines.ts'
import { linesOf, readRecord } from '@/form/storedLines.ts'
import type { SavedRecord } from '@/services/types.ts'
import { req_add, req_addWithDetail, req_universalEntityUpdate, req_updateWithDetail } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

export interface SavedForm {
  id: string
  how: 'created' | 'updated'
}

/** An answer of false ends the save, and the user knows why. */
export type SaveCheck = (draft: Draft, form: OpenForm) => Promise<boolean>

export interface Draft {
  /** The record that is changed; empty for a new one. A check may have the user choose a record that this one overwrites. */
  id: string
  idField: string
  /** All that the form holds, also what did not change. */
  values: Record<string, string>
  /** Of a stored record, what differs from that; of a new one, all. */
  changes: Record<string, string>
  /** There are similar records, and it is saved all the same. */
  isForced?: boolean
}

export interface SentForm extends SentContent {
  /** What its own fields held, also those that are not sent. */
  held: Record<string, string>
  added: readonly SentLine[]
}

export async function saveForm(form: OpenForm, checks: readonly SaveCheck[]): Promise<SavedForm | null> {
  return await checkAt(form.page, () => findMistakes(form, form.demandsLocked)[0]) ? goOut(form, () => store(form, checks)) : null
}

async function store(form: OpenForm, checks: readonly SaveCheck[]): Promise<SavedForm | null> {
  const hadNews = form.purpose !== 'edit' || hasNews(form)
  const isStored = isEntry(form) ? await form.entry.find(snapshotOf(form)) : undefined
  if (isStored === null) return null
  const earlier = isStored && await entered(form)
  if (earlier) return earlier
  if (!await adoptRecord(form)) return null
  // The last try has stored everything, although no answer came.
  if (hadNews && !hasNews(form)) return saved(form, form.storedId)

  if (!await mayGoOut(form)) return null
  const draft = draftOf(form)
  for (const check of checks) if (!await check(draft, form)) return null
  const { values, changes } = draftOf(form)
  Object.assign(draft, { values, changes })
  // A check may have found a record to overwrite.
  if (isEntry(form) && draft.id === form.storedId) return sendEntry(form, draft)
  return actOn(({ id }) => id === draft.id, () => changeRecord(form, draft))
}

/** It makes a record, or takes a step that changes one: neither is done twice. */
const isEntry = ({ storedId, step, purpose }: OpenForm) => !storedId || !!step && purpose === 'edit'

const hasNews = (form: OpenForm) => isEntry(form)
  || sentControls(form, form.controls(), false).some(isChanged)
  || form.lines.list.some(({ id, controls }) => !id || sentControls(form, controls, true).some(isChanged))

function draftOf(form: OpenForm): Draft {
  const { storedId: id, idField } = form
  const own = sentControls(form, form.controls(), false)
  const apart = parentApart(form)
  const values = { ...apart, ...valuesOf(own) }
  return { id, idField, values, changes: id ? { ...apart, ...valuesOf(own.filter(isChanged)) } : values }
}

async function sendEntry(form: OpenForm, draft: Draft): Promise<SavedForm | null> {
  const { entry, purpose, step } = form
  const transmit = () => step ? step.send(draft.changes, detailOf(form, draft)) : send(form, draft)
  const reply = await whileLoadingAt(form.page, '正在提交', () => entry.send(snapshotOf(form), transmit))
  if (reply.success) return await entered(form) ?? tellAt(form.page, changedSince)
  // A colleague may have taken the step meanwhile.
  if (step && reply.reason === 'refused') recordChanged({ ...step.record, how: 'updated' })
  return refuse(form, reply, purpose === 'edit' ? '更新数据失败' : '创建数据失败')
}

/** It is stored. Null when something was typed since: from now on the form changes the record that it has made. */
async function entered(form: OpenForm): Promise<SavedForm | null> {
  const { entry, entry: { id, content: { held, added } }, storedId, family } = form
  const now = snapshotOf(form)
  // A step is taken once and for all, too.
  const isFinal = !!storedId || family.form.isFinal?.(form)
  if (isFinal) await entry.tellOutdated(now)
  if (isFinal || !entry.isOutdated(now)) return saved(form, storedId || id)
  Object.assign(form, { storedId: id, sentLines: added })
  continueFrom(form.controls(), held)
  tellPages(form, id, 'created')
  return null
}

async function changeRecord(form: OpenForm, draft: Draft): Promise<SavedForm | null> {
  const { entity, lines } = form
  const { id, idField } = draft
  const isOther = id !== form.storedId
  const other = isOther && lines.entity ? await readRecord(entity, id) : undefined
  if (other && !other.success) return tellAt(form.page, other.msg)

  const added = addedLines(form, isOther)
  if (isOther) {
    // Whom the new record belongs to counts in the one that it overwrites, too.
    for (const control of form.controls().filter(each => isInherited(form, each))) control.sentBefore = ''
    // If the client closes now, nobody can say that it was not saved.
    form.entry.keep()
  }
  const reply = await whileLoadingAt(form.page, '正在提交', () => sendChanges(form, () => send(form, draft)))
  if (!isUnanswered(reply)) return reply.success ? saved(form, id, isOther) : refuse(form, reply, '更新数据失败')
  form.sentLines = added
  if (isOther) {
    // From now on, the form changes that record. Its lines are new there, unless this save has stored them.
    Object.assign(form, { storedId: id, idField, knownLines: other && linesOf(other.data), overwrites: true })
    for (const line of lines.list) line.id = ''
    for (const control of form.controls().filter(isEmpty)) control.sentBefore = sentText(control)
  }
  tellLooking(form)
  await answerTo(() => readRecord(entity, id))
  if (!await adoptRecord(form)) return null
  if (!hasNews(form)) return saved(form, id)
  if (reply.code !== undefined) return refuse(form, reply, '还有修改没有保存')
  return tellAt(form.page, '还有修改没有保存，请再次提交')
}

function saved(form: OpenForm, id = '', isOther = false): SavedForm {
  const how = form.purpose === 'edit' || isOther || form.overwrites ? 'updated' : 'created'
  form.entry.complete()
  tellPages(form, id || undefined, how)
  return { id, how }
}

/** A step that makes a record changes the one that it belongs to, too. */
function tellPages({ entity, purpose, step }: OpenForm, id: string | undefined, how: SavedForm['how']) {
  recordChanged({ entity, id, how }, ...step && purpose !== 'edit' ? [{ ...step.record, how: 'updated' as const }] : [])
}

function refuse({ page }: OpenForm, { msg, isUnsent }: ResponseData, title: string): null {
  if (isUnsent) return tellAt(page, msg)
  // Without a message, the user was told already.
  if (msg) void noticeAt(page, msg, title)
  return null
}

const lineValues = (form: OpenForm) => ({ controls }: FormLine) => valuesOf(sentControls(form, controls, true), true)

const addedLines = (form: OpenForm, areAll = false) =>
  sentLines(form.lines.list.filter(({ id }) => areAll || !id), lineValues(form))

const mayBeApproved = ({ step, family, entity }: OpenForm) =>
  !step && family.form.submits && settings[entity]?.isUseAuditFlow !== false

/**
 * Of an only line, the last amount is that of the whole; one of several would be taken for it. What the server has worked out for a
 * stored record was true before the change.
 */
export const wordsIn = ({ storedId, controls, lines: { list } }: OpenForm) => shownWords([
  ...controls().filter(control => !storedId || control.access !== 'locked' || !typeOf(control).isNumber),
  ...list.length === 1 ? list[0]!.controls.toReversed() : [],
])

const snapshotOf = (form: OpenForm): SentForm => ({
  values: draftOf(form).changes,
  lines: form.lines.list.map(lineValues(form)),
  words: wordsIn(form),
  next: mayBeApproved(form) ? '如需审批，请打开它提交' : '',
  held: valuesOf(form.controls()),
  added: addedLines(form),
})

/** All lines, as a server may take a missing one for deleted; of those that are stored there, only what changed. */
function detailOf(form: OpenForm, { id }: Draft) {
  // Lines that a step only shows are stored already.
  return form.lines.list.filter(line => form.family.hasLines || !line.id).map(line => {
    const isStored = !!line.id && id === form.storedId
    const sent = sentControls(form, line.controls, true)
    return {
      ...Object.fromEntries((isStored ? changesIn(form, sent) : sent).flatMap(sentInLine)),
      ...id && { id: isStored ? line.id : '' },
    }
  })
}

/** Servers compute a changed line with the fields that are sent although they are locked. */
function changesIn({ family, purpose }: OpenForm, controls: readonly FormControl[]) {
  if (!controls.some(isChanged)) return []
  return controls.filter(control => isChanged(control) || !isEmpty(control) && family.form.sendsLocked?.(control, purpose, true))
}

function send(form: OpenForm, draft: Draft): Promise<ResponseData<SavedRecord>> {
  const { entity, family, storedId, lines } = form
  const { id, idField, changes, isForced } = draft
  // An overwritten record keeps its values where the form has none.
  const filled = () => valuesOf(sentControls(form, form.controls(), false).filter(control => isChanged(control) && !isEmpty(control)))
  const record = { ...id === storedId ? changes : { ...parentApart(form), ...filled() }, ...id && family.form.sendsId && { [idField]: id } }
  if (lines.entity) {
    const document = { entityData: record, detailData: detailOf(form, draft) }
    return id ? req_updateWithDetail(entity, id, document) : req_addWithDetail(entity, document)
  }
  if (family.form.store) return family.form.store(record, id)
  return id ? req_universalEntityUpdate(entity, id, record, isForced) : req_add(entity, record, isForced)
}

import { mistakesIn, type TypedLine, typedLines, valuesOf } from './draft.ts'
import type { DrawnForm } from './drawnForm.ts'
import { lackingText, type ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { firstTexts } from '@/form/controls.ts'
import { mayGoOut } from '@/form/mayGoOut.ts'
import { savedRecord } from '@/form/entryKinds.ts'
import type { SentContent } from '@/form/sameContent.ts'
import { type Earlier, earlierOf, newEntry, type NewEntry, tellUnsaved, unreadable } from '@/form/sendOnce.ts'
import { deleteSent } from '@/form/sentLines.ts'
import { notice, whileLoading } from '@/platform/index.ts'
import { submitNewRecord } from '@/record/approval/submitNewRecord.ts'
import { moduleOf, settingOf } from '@/record/entity/entities.ts'
import { addEntityData, addWithDetail } from '@/services/rendererMetadata.ts'
import type { SavedRecord } from '@/services/types.ts'
import { recordChanged } from '@/utils/changes.ts'

type Values = Record<string, string>

/** What a form has stored or sent so far, by the key of the line; that of the record itself is "". */
export interface Outcome {
  /** The ids of what is stored. The next try sends only what is missing here. */
  ids: Map<string, string>
  attempts: Map<string, DrawnAttempt>
  /** What the user had before, for each entity. */
  earlier: Map<string, Earlier>
}

export const newOutcome = (): Outcome => ({ ids: new Map(), attempts: new Map(), earlier: new Map() })

interface DrawnAttempt {
  entry: NewEntry
  title: string
  /** The record of a line that the user deleted before they knew that it had arrived: it has to go, too. */
  deletedId?: string
}

/** A record that the form makes. */
interface Draft {
  /** Its own, and those of the lines that are stored along with it. */
  keys: readonly string[]
  attempt: DrawnAttempt
  /** What the form holds for it by now. */
  read(): SentContent
  add(): Promise<ResponseData<SavedRecord>>
}

/** Saves the record, then the lines that are records of their own. Null once the user knows what is not saved, and why. */
export async function saveDrawnForm(form: DrawnForm, outcome: Outcome): Promise<true | null> {
  const { entity, root } = form.drawn
  if (!entity) return tell('缺少"主要数据源"定义')
  await form.settle()
  const [mistake] = mistakesIn(form)
  if (mistake) return tell(mistake)
  if (await form.call(root, 'onSubmitBefore') === false) return null
  // The method may have changed what formulas read.
  await form.settle()
  if (!await mayGoOut(form)) return null

  const { ids } = outcome
  const isNew = !ids.has('')
  const mayBeApproved = settingOf(entity).then(({ success, data }) => !success || data.isUseAuditFlow)
  const lines = typedLines(form).filter(({ line }) => !ids.has(line.key))
  const module = lines.length ? await moduleOf(entity) : undefined
  if (module && !module.success) return tell(module.msg)
  // Nobody knows which lines belong to the record: these would be stored apart from it.
  if (module?.isBlank) return tell(lackingText)
  const isDetail = ({ group }: TypedLine) => group.entity === module?.data.detailEntityName
  const details = lines.filter(isDetail)
  const others = lines.filter(line => !isDetail(line)).map(line => lineDraft(form, outcome, line))
  const record = isNew && recordDraft(form, entity, outcome, details, others)
  if (!await findSent(form, outcome, record ? [record, ...others] : others)) return null

  const failures = await whileLoading('正在提交', async () => {
    if (record && !ids.has('') && !await sendRecord(form, outcome, record)) return null
    const unsent = others.filter(({ keys: [key] }) => !ids.has(key!))
    return (await Promise.all(unsent.map(draft => sendLine(form, outcome, draft)))).flat()
  })
  if (!failures) return null
  if (isNew && await mayBeApproved) await submitNewRecord(entity, ids.get('')!)
  // The record's own lines can only be stored together with it.
  const late = isNew ? [] : details.map(({ title }) => `${title}：请删除，并在已保存的记录中添加`)
  if (!late.length && !failures.length) return true
  await notice(`记录已经保存，请处理以下内容后再次提交：\n${[...late, ...failures].join('\n')}`)
  return null
}

/**
 * What became of records without an answer, also of those whose line the user has deleted since. Null when nobody can say now,
 * and the user knows that.
 */
async function findSent(form: DrawnForm, outcome: Outcome, drafts: readonly Draft[]): Promise<true | null> {
  const { ids, attempts } = outcome
  const draftOf = (attempt: DrawnAttempt) => drafts.find(draft => draft.attempt === attempt)
  // One after the other: the user may have to say which is theirs.
  for (const attempt of attempts.values()) {
    const arrived = await attempt.entry.findArrived()
    if (arrived === null) return null
    if (!arrived) continue
    const draft = draftOf(attempt)
    attempt.deletedId = draft ? undefined : arrived.id
    if (!draft) continue
    close(form, outcome, draft, arrived.id)
    await tellUnsaved(attempt.entry, arrived, draft.read())
  }
  for (const [key, attempt] of attempts) {
    if (!key || ids.has(key) || draftOf(attempt)) continue
    if (attempt.deletedId && !await deleteSent(attempt.entry.kind.entity, attempt.deletedId, attempt.title)) return null
    attempts.delete(key)
  }
  return true
}

function recordDraft(form: DrawnForm, entity: string, outcome: Outcome, details: readonly TypedLine[], others: readonly Draft[]): Draft {
  const read = () => ({
    values: valuesOf(form, form.drawn.root.form),
    lines: details.map(({ group, line }) => valuesOf(form, group.material.children, line.key, true)),
    words: firstTexts(form.controls()),
    next: [...others.map(({ attempt }) => attempt.title), '提交审批等步骤'].join('、'),
  })
  const { values, lines } = read()
  const entityData = bodyOf(form, values)
  const detailData = lines.map((line, index) => bodyOf(form, encoded(line), details[index]!.line.key))
  return {
    keys: ['', ...details.map(({ line }) => line.key)],
    attempt: attemptFor(outcome, '', entity),
    read,
    add: () => details.length ? addWithDetail(entity, { entityData, detailData }) : addEntityData(entity, entityData),
  }
}

function lineDraft(form: DrawnForm, outcome: Outcome, { group: { entity, material }, line, title }: TypedLine): Draft {
  const { key } = line
  const read = () => ({ values: valuesOf(form, material.children, key), words: firstTexts(line.controls), next: '' })
  const { values } = read()
  return {
    keys: [key],
    attempt: attemptFor(outcome, key, entity, title),
    read,
    add: () => addEntityData(entity, bodyOf(form, values, key)),
  }
}

/** With the first change, the phone notes what the user has made before. Lines of the record itself go out with it. */
export function beginEntries(form: DrawnForm, outcome: Outcome, line?: string) {
  const group = form.groups.find(({ list }) => list.some(({ key }) => key === line))
  for (const entity of [form.drawn.entity, group?.entity]) if (entity) void earlierFor(outcome, entity).note()
}

function earlierFor({ earlier }: Outcome, entity: string): Earlier {
  const known = earlier.get(entity) ?? earlierOf(savedRecord(entity))
  earlier.set(entity, known)
  return known
}

function attemptFor(outcome: Outcome, key: string, entity: string, title = ''): DrawnAttempt {
  const { attempts } = outcome
  const attempt = Object.assign(attempts.get(key) ?? { entry: newEntry(savedRecord(entity), earlierFor(outcome, entity)) }, { title })
  attempts.set(key, attempt)
  return attempt
}

/** False once the user knows why there is no record, or nobody can say yet which it is: what follows needs its id. */
async function sendRecord(form: DrawnForm, outcome: Outcome, draft: Draft): Promise<boolean> {
  const { success, id, msg } = await send(draft)
  if (id) close(form, outcome, draft, id)
  else tell(success ? unreadable : msg)
  return !!id
}

/** Why a line is not stored. */
async function sendLine(form: DrawnForm, outcome: Outcome, draft: Draft): Promise<string[]> {
  const { success, id, msg } = await send(draft)
  if (!id) return [`${draft.attempt.title}：${success ? unreadable : msg}`]
  close(form, outcome, draft, id)
  return []
}

async function send({ attempt: { entry }, read, add }: Draft) {
  const content = read()
  const { success, id, msg, isLate } = await entry.send(content, add)
  if (isLate) await tellUnsaved(entry, { id, content }, read())
  return { success, msg, id: id || success && (await entry.findArrived())?.id }
}

/** What is stored can only be read here. */
function close(form: DrawnForm, { ids }: Outcome, { attempt: { entry: { kind: { entity } } }, keys }: Draft, id: string) {
  for (const key of keys) {
    ids.set(key, id)
    form.close(id, key || undefined)
  }
  recordChanged({ entity, id: id || undefined, how: 'created' })
}

/** A period is sent as its two days, all else as a text. */
const bodyOf = (form: DrawnForm, values: Values, line?: string) => Object.fromEntries(Object.entries(values).map(([field, value]) =>
  [field, value && form.control({ field, line })?.type === 'period' ? value.split(',') : value]))

const encoded = (values: Values) => Object.fromEntries(Object.entries(values).map(([field, value]) => [field, encodeURI(value)]))

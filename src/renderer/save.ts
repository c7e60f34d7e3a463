import { mistakesIn, type TypedLine, typedLines, valuesOf } from './draft.ts'
import type { DrawnForm } from './drawnForm.ts'
import { lackingText, type ResponseData } from '@/core/request/types.ts'
import { noticeAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { shownWords } from '@/form/controls.ts'
import { goOut, mayGoOut } from '@/form/goOut.ts'
import { recordKind } from '@/form/entryKinds.ts'
import { checkAt } from '@/form/mistakes.ts'
import { tellUnsaved } from '@/form/entryNews.ts'
import { NewEntry } from '@/form/outbox.ts'
import type { SentContent } from '@/form/sameContent.ts'
import { submitNewRecord } from '@/record/approval/submitNewRecord.ts'
import { lastSettingOf, moduleOf, modules, settings } from '@/record/entity/entities.ts'
import { addEntityData, addWithDetail } from '@/services/rendererMetadata.ts'
import type { SavedRecord } from '@/services/types.ts'
import { recordChanged } from '@/utils/changes.ts'

type Values = Record<string, string>

/** What a form has made so far. */
export interface Outcome {
  /** Of the record, once it is stored. The next try sends only the lines that are missing. */
  id?: string
  /** By the key of the line; that of the record itself is "". */
  entries: Map<string, NewEntry>
  /** The user has changed something after it went out, which cannot be saved here any more. */
  isOutdated?: boolean
}

/** A record that the form makes. */
interface Draft {
  /** Its own, and those of the lines that are stored along with it. */
  keys: readonly string[]
  entry: NewEntry
  /** What the form holds for it by now. */
  read(): SentContent
  add(): Promise<ResponseData<SavedRecord>>
}

const mayBeApproved = (entity: string) => settings[entity]?.isUseAuditFlow !== false
const approvalHint = (entity: string) => mayBeApproved(entity) ? '如需审批，请打开它提交' : ''

/** What is not stored yet: details belong to the record, other lines are records of their own. */
const missingLines = (form: DrawnForm, areDetails: boolean) => typedLines(form).filter(({ group, line }) =>
  !line.id && areDetails === (group.entity === modules[form.drawn.entity!]?.detailEntityName))

/** Saves the record, then the lines that are records of their own. Null once the user knows what is not saved, and why. */
export async function saveDrawnForm(form: DrawnForm, outcome: Outcome): Promise<true | null> {
  const { page, drawn: { entity } } = form
  if (!entity) return tellAt(page, '缺少"主要数据源"定义')
  const asked = Promise.all([form.groups.length ? moduleOf(entity) : undefined, lastSettingOf(entity)])
  await form.settle()
  return await checkAt(page, () => mistakesIn(form)[0]) ? goOut(form, () => store(form, outcome, entity, asked)) : null
}

async function store(form: DrawnForm, outcome: Outcome, entity: string, asked: Promise<[ResponseData | undefined, unknown]>): Promise<true | null> {
  const { page, drawn: { root } } = form
  if (await form.call(root, 'onSubmitBefore') === false) return null
  // The method may have changed what formulas read.
  await form.settle()
  if (!await mayGoOut(form)) return null

  const [module] = await asked
  if (module && !module.success) return tellAt(page, module.msg)
  // Nobody knows which lines belong to the record: these would be stored apart from it.
  if (module?.isBlank) return tellAt(page, lackingText)

  // The record's own lines can only be stored together with it.
  const late = outcome.id ? missingLines(form, true).map(({ title }) => `${title}：请删除，并在已保存的记录中添加`) : []
  const failures = await whileLoadingAt(page, '正在提交', async () => {
    if (!outcome.id) {
      const record = recordDraft(form, outcome, entity)
      const { success, msg } = await send(form, outcome, record)
      // What follows needs its id.
      if (!success) return tellAt(page, msg)
      outcome.id = record.entry.id
      // While it was looked for, the user could go on.
      form.isOut = true
    }
    return (await Promise.all(missingLines(form, false).map(async typed => {
      const line = lineDraft(form, outcome, typed)
      const { success, msg } = await send(form, outcome, line)
      if (success) line.entry.finish()
      return success ? [] : [typed.title, msg].filter(Boolean).join('：')
    }))).flat()
  })
  if (!failures) return null
  if (late.length || failures.length) {
    const left = [...late, ...failures].join('\n')
    await noticeAt(page, page?.opened === false ? `请核对：\n${left}\n${approvalHint(entity)}` : `记录已经保存，请处理以下内容后再次提交：\n${left}`)
    return null
  }
  outcome.isOutdated ||= typedLines(form).some(({ line }) => !line.id)
  // Nobody wants approval for what they have corrected since.
  if (!outcome.isOutdated && mayBeApproved(entity)) await submitNewRecord(outcome.entries.get('')!, outcome.id!)
  outcome.entries.get('')!.complete()
  if (outcome.isOutdated) await tellCorrected(form, outcome)
  return true
}

const tellCorrected = ({ page, drawn: { entity = '' } }: DrawnForm, { id }: Outcome) =>
  tellUnsaved(page, recordKind(entity), id, `此后的修改没有保存。请在记录中修改${mayBeApproved(entity) ? '，再提交审批' : ''}`)

function recordDraft(form: DrawnForm, outcome: Outcome, entity: string): Draft {
  const details = missingLines(form, true)
  const others = missingLines(form, false).map(({ title }) => title).join('、')
  const read = () => ({
    values: valuesOf(form, form.drawn.root.form),
    lines: missingLines(form, true).map(({ group, line }) => valuesOf(form, group.material.children, line.key, true)),
    words: shownWords(form.controls()),
    next: `${others && `${others}可能没有保存，请核对。`}${approvalHint(entity)}`,
  })
  const { values, lines } = read()
  const entityData = bodyOf(form, values)
  const detailData = lines.map((line, index) => bodyOf(form, encoded(line), details[index]!.line.key))
  return {
    keys: ['', ...details.map(({ line }) => line.key)],
    entry: entryFor(form, outcome, '', entity),
    read,
    add: () => details.length ? addWithDetail(entity, { entityData, detailData }) : addEntityData(entity, entityData),
  }
}

function lineDraft(form: DrawnForm, outcome: Outcome, { group: { entity, material }, line: { key, controls } }: TypedLine): Draft {
  const read = () => ({ values: valuesOf(form, material.children, key), words: shownWords(controls) })
  const { values } = read()
  return {
    keys: [key],
    entry: entryFor(form, outcome, key, entity),
    read,
    add: () => addEntityData(entity, bodyOf(form, values, key)),
  }
}

/** With the first change, the phone notes what the user has made before. Lines of the record itself go out with it. */
export async function beginEntries(form: DrawnForm, outcome: Outcome, line?: string) {
  const { entity } = form.drawn
  if (!entity) return
  void entryFor(form, outcome, '', entity).begin()
  const group = form.groups.find(({ list }) => list.some(({ key }) => key === line))
  if (!line || !group?.entity) return
  const module = modules[entity] ?? (await moduleOf(entity)).data
  if (module && group.entity !== module.detailEntityName) void entryFor(form, outcome, line, group.entity).begin()
}

function entryFor(form: DrawnForm, outcome: Outcome, key: string, entity: string): NewEntry {
  const entry = outcome.entries.get(key) ?? new NewEntry(recordKind(entity), form)
  outcome.entries.set(key, entry)
  return entry
}

async function send(form: DrawnForm, outcome: Outcome, { entry, keys, read, add }: Draft): Promise<ResponseData> {
  const reply = await entry.send(read(), add)
  if (!reply.success) return reply
  outcome.isOutdated ||= entry.isOutdated(read())
  // What is stored can only be read here.
  for (const key of keys) form.close(entry.id!, key || undefined)
  recordChanged({ entity: entry.kind.entity, id: entry.id, how: 'created' })
  return reply
}

/** A period is sent as its two days, all else as a text. */
const bodyOf = (form: DrawnForm, values: Values, line?: string) => Object.fromEntries(Object.entries(values).map(([field, value]) =>
  [field, value && form.control({ field, line })?.type === 'period' ? value.split(',') : value]))

const encoded = (values: Values) => Object.fromEntries(Object.entries(values).map(([field, value]) => [field, encodeURI(value)]))

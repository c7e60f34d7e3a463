import { mistakesIn, type TypedLine, typedLines, valuesOf } from './draft.ts'
import type { DrawnForm } from './drawnForm.ts'
import { lackingText, type ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { firstTexts } from '@/form/controls.ts'
import { mayGoOut } from '@/form/mayGoOut.ts'
import { savedRecord } from '@/form/entryKinds.ts'
import { NewEntry } from '@/form/outbox.ts'
import type { SentContent } from '@/form/sameContent.ts'
import { notice, whileLoading } from '@/platform/index.ts'
import { submitNewRecord } from '@/record/approval/submitNewRecord.ts'
import { moduleOf, settingOf } from '@/record/entity/entities.ts'
import { addEntityData, addWithDetail } from '@/services/rendererMetadata.ts'
import type { SavedRecord } from '@/services/types.ts'
import { recordChanged } from '@/utils/changes.ts'

type Values = Record<string, string>

/** What a form makes, by the key of the line; that of the record itself is "". */
export interface Outcome {
  /** The ids of what is stored. The next try sends only what is missing here. */
  ids: Map<string, string>
  entries: Map<string, NewEntry>
}

export const newOutcome = (): Outcome => ({ ids: new Map(), entries: new Map() })

/** A record that the form makes. */
interface Draft {
  /** Its own, and those of the lines that are stored along with it. */
  keys: readonly string[]
  title: string
  entry: NewEntry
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
  const record = isNew ? recordDraft(form, entity, outcome, details, others) : undefined

  const failures = await whileLoading('正在提交', async () => {
    const reply = record && await send(form, outcome, record)
    // What follows needs its id.
    if (reply && !reply.success) return tell(reply.msg)
    return (await Promise.all(others.map(async draft => {
      const { success, msg } = await send(form, outcome, draft)
      return success ? [] : `${draft.title}：${msg}`
    }))).flat()
  })
  if (!failures) return null
  if (isNew && await mayBeApproved) await submitNewRecord(entity, ids.get('')!)
  // The record's own lines can only be stored together with it.
  const late = isNew ? [] : details.map(({ title }) => `${title}：请删除，并在已保存的记录中添加`)
  if (!late.length && !failures.length) {
    outcome.entries.get('')?.finish()
    return true
  }
  await notice(`记录已经保存，请处理以下内容后再次提交：\n${[...late, ...failures].join('\n')}`)
  return null
}

function recordDraft(form: DrawnForm, entity: string, outcome: Outcome, details: readonly TypedLine[], others: readonly Draft[]): Draft {
  const read = () => ({
    values: valuesOf(form, form.drawn.root.form),
    lines: details.map(({ group, line }) => valuesOf(form, group.material.children, line.key, true)),
    words: firstTexts(form.controls()),
    next: `${others.length ? `${others.map(({ title }) => title).join('、')}可能没有保存，请核对。` : ''}如需审批，请打开它提交`,
  })
  const { values, lines } = read()
  const entityData = bodyOf(form, values)
  const detailData = lines.map((line, index) => bodyOf(form, encoded(line), details[index]!.line.key))
  return {
    keys: ['', ...details.map(({ line }) => line.key)],
    title: '',
    entry: entryFor(outcome, '', entity),
    read,
    add: () => details.length ? addWithDetail(entity, { entityData, detailData }) : addEntityData(entity, entityData),
  }
}

function lineDraft(form: DrawnForm, outcome: Outcome, { group: { entity, material }, line, title }: TypedLine): Draft {
  const { key } = line
  const read = () => ({ values: valuesOf(form, material.children, key), words: firstTexts(line.controls) })
  const { values } = read()
  return {
    keys: [key],
    title,
    entry: entryFor(outcome, key, entity),
    read,
    add: () => addEntityData(entity, bodyOf(form, values, key)),
  }
}

/** With the first change, the phone notes what the user has made before. Lines of the record itself go out with it. */
export function beginEntries(form: DrawnForm, outcome: Outcome, line?: string) {
  const group = form.groups.find(({ list }) => list.some(({ key }) => key === line))
  if (form.drawn.entity) void entryFor(outcome, '', form.drawn.entity).begin()
  if (line && group?.entity) void entryFor(outcome, line, group.entity).begin()
}

function entryFor({ entries }: Outcome, key: string, entity: string): NewEntry {
  const entry = entries.get(key) ?? new NewEntry(savedRecord(entity))
  entries.set(key, entry)
  return entry
}

async function send(form: DrawnForm, { ids }: Outcome, { entry, keys, read, add }: Draft): Promise<ResponseData> {
  const reply = await entry.send(read(), add)
  if (!reply.success) return reply
  // What is stored can only be read here.
  for (const key of keys) {
    ids.set(key, entry.id!)
    form.close(entry.id!, key || undefined)
  }
  recordChanged({ entity: entry.kind.entity, id: entry.id, how: 'created' })
  // Lines may still be missing in the record.
  if (keys[0]) entry.finish()
  await entry.tellOutdated(read())
  return reply
}

/** A period is sent as its two days, all else as a text. */
const bodyOf = (form: DrawnForm, values: Values, line?: string) => Object.fromEntries(Object.entries(values).map(([field, value]) =>
  [field, value && form.control({ field, line })?.type === 'period' ? value.split(',') : value]))

const encoded = (values: Values) => Object.fromEntries(Object.entries(values).map(([field, value]) => [field, encodeURI(value)]))

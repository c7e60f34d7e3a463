import { mistakesIn, type TypedLine, typedLines, valuesOf } from './draft.ts'
import type { DrawnForm } from './drawnForm.ts'
import { communalModalBox } from '@/core/globalData.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { findSaved, type SentRecord } from '@/form/findSaved.ts'
import { isOnline, notice, whileLoading } from '@/platform/index.ts'
import { submitNewRecord } from '@/record/approval/submitNewRecord.ts'
import { moduleOf } from '@/record/entity/entities.ts'
import { unsure } from '@/record/form/saveForm.ts'
import { addEntityData, addWithDetail } from '@/services/rendererMetadata.ts'
import type { SavedRecord } from '@/services/types.ts'
import { recordChanged } from '@/utils/changes.ts'

type Values = Record<string, string>

/** What became of a form. The keys are those of its lines; the record itself has none. */
export interface Outcome {
  /** Records that are stored: a form of which some lines failed sends these alone the next time. */
  ids: Map<string, string>
  /** What went out, while nobody knows what became of it. */
  unanswered: Map<string, SentRecord>
}

/** Saves the record, then the lines that are records of their own. Null once the user knows what is not saved, and why. */
export async function saveDrawnForm(form: DrawnForm, outcome: Outcome): Promise<true | null> {
  const { entity, root } = form.drawn
  if (!entity) return tell('缺少"主要数据源"定义')
  await form.settle()
  const [mistake] = mistakesIn(form)
  if (mistake) return tell(mistake)
  if (await form.call(root, 'onSubmitBefore') === false) return null
  // It may have filled in what formulas read.
  await form.settle()
  const isNew = !outcome.ids.has('')
  const failures = await whileLoading('正在提交', () => send(form, outcome))
  if (!failures) return null
  const id = outcome.ids.get('')
  if (isNew && id) await submitNewRecord(entity, id)
  if (!failures.length) return true
  await notice(`记录已经保存，但以下内容没有，请修改后再次提交：\n${failures.join('\n')}`)
  return null
}

/** What is not saved of the lines, by their names; null when the record itself is not. */
async function send(form: DrawnForm, outcome: Outcome): Promise<string[] | null> {
  const { entity, root } = form.drawn
  const lines = typedLines(form)
  const module = lines.length ? await moduleOf(entity) : undefined
  if (module && !module.success) return tell(module.msg)
  /** A period is sent as its two days, all else as a text. */
  const bodyOf = (values: Values, line?: string) => Object.fromEntries(Object.entries(values).map(([field, value]) =>
    [field, value && form.control({ field, line })?.type === 'period' ? value.split(',') : value]))
  const isDetail = ({ group }: TypedLine) => group.entity === module?.data.detailEntityName

  if (!outcome.ids.has('')) {
    const own = lines.filter(isDetail)
    const details = own.map(({ group, line }) => valuesOf(form, group.material.children, line.key, true))
    const failed = await create(outcome, '', entity, { values: valuesOf(form, root.form), lines: details }, ({ values }) => {
      const entityData = bodyOf(values)
      const detailData = details.map((line, index) => bodyOf(encoded(line), own[index]!.line.key))
      return own.length ? addWithDetail(entity, { entityData, detailData }) : addEntityData(entity, entityData)
    })
    if (failed) {
      if (failed === unsure.title) void communalModalBox(unsure)
      else tell(failed)
      return null
    }
    const id = outcome.ids.get('')!
    form.close(id)
    for (const { line: { key } } of own) {
      outcome.ids.set(key, id)
      form.close(id, key)
    }
  }

  const unsaved = lines.filter(({ line }) => !outcome.ids.has(line.key))
  // They go out with their record, or not at all.
  const late = unsaved.filter(isDetail).map(({ title }) => `${title}：请删除，并在已保存的记录中添加`)
  const others = unsaved.filter(each => !isDetail(each))
  const failures = await Promise.all(others.map(async ({ group, line: { key }, title }) => {
    const failed = await create(outcome, key, group.entity, { values: valuesOf(form, group.material.children, key) }, ({ values }) =>
      addEntityData(group.entity, bodyOf(values, key)))
    if (!failed) form.close(outcome.ids.get(key)!, key)
    return failed ? [`${title}：${failed}`] : []
  }))
  return [...late, ...failures.flat()]
}

/** Why there is no new record, or nothing when there is one. One whose answer got lost is looked for before it goes out again. */
async function create(
  { ids, unanswered }: Outcome, key: string, entity: string, content: Omit<SentRecord, 'at'>,
  add: (record: typeof content) => Promise<ResponseData<SavedRecord>>,
): Promise<string | undefined> {
  const lost = unanswered.get(key)
  const found = lost && await findSaved(entity, lost)
  if (found === null) return unsure.title
  unanswered.delete(key)
  if (found) {
    if (JSON.stringify(lost) !== JSON.stringify({ ...content, at: lost?.at })) void notice('之前提交的内容已经保存，此后的修改没有保存')
  } else {
    const wasOnline = isOnline()
    const sent = { ...content, at: Date.now() }
    const { success, data, reason, msg } = await add(content)
    if (!success) {
      if (!wasOnline || reason === 'refused') return msg
      unanswered.set(key, sent)
      return reason === 'http' ? msg : unsure.title
    }
    ids.set(key, data.record_id || await findSaved(entity, sent) || '')
  }
  if (found) ids.set(key, found)
  recordChanged({ entity, id: ids.get(key) || undefined, how: 'created' })
  return undefined
}

const encoded = (values: Values) => Object.fromEntries(Object.entries(values).map(([field, value]) => [field, encodeURI(value)]))

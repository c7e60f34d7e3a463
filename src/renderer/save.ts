import { mistakesIn, type TypedLine, typedLines, valuesOf } from './draft.ts'
import type { DrawnForm } from './drawnForm.ts'
import { tell } from '@/core/tell.ts'
import type { FormLine } from '@/form/lines.ts'
import { notice, whileLoading } from '@/platform/index.ts'
import { submitNewRecord } from '@/record/approval/submitNewRecord.ts'
import { moduleOf } from '@/record/entity/entities.ts'
import { addEntityData, addWithDetail } from '@/services/rendererMetadata.ts'
import { recordChanged } from '@/utils/changes.ts'

/** What has become a record already: a form of which only some lines failed sends these alone the next time. */
export interface Stored {
  id: string
  lines: Set<FormLine>
}

/** Saves the record, then the lines that are records of their own. Null once the user knows what is not saved, and why. */
export async function saveDrawnForm(form: DrawnForm, stored: Stored): Promise<true | null> {
  const { entity } = form.drawn
  if (!entity) return tell('缺少"主要数据源"定义')
  await form.settle()
  const [mistake] = mistakesIn(form)
  if (mistake) return tell(mistake)
  if (await form.call(form.drawn.root, 'onSubmitBefore') === false) return null
  const isNew = !stored.id
  const failures = await whileLoading('正在提交', () => send(form, stored))
  if (!failures) return null
  if (isNew) await submitNewRecord(entity, stored.id)
  if (!failures.length) return true
  await notice(`以下内容没有保存，请修改后再次提交：\n${failures.join('\n')}`)
  return null
}

/** The lines that the server refused, by name; null when the record itself is not saved. */
async function send(form: DrawnForm, stored: Stored): Promise<string[] | null> {
  const lines = typedLines(form)
  const module = lines.length ? await moduleOf(form.drawn.entity) : undefined
  if (module && !module.success) return tell(module.msg)
  const isDetail = ({ group }: TypedLine) => group.entity === module?.data.detailEntityName
  if (!stored.id && !await sendRecord(form, stored, lines.filter(isDetail))) return null
  const others = lines.filter(each => !isDetail(each) && !stored.lines.has(each.line))
  return (await Promise.all(others.map(each => sendOther(form, stored, each)))).flat()
}

async function sendRecord(form: DrawnForm, stored: Stored, lines: readonly TypedLine[]): Promise<true | null> {
  const { entity, root } = form.drawn
  const entityData = valuesOf(form, root.form)
  const detailData = lines.map(({ group, line }) => encoded(valuesOf(form, group.material.children, line.key, true)))
  const { success, data, msg } = await (lines.length ? addWithDetail(entity, { entityData, detailData }) : addEntityData(entity, entityData))
  if (!success) return tell(msg)
  stored.id = data.record_id
  form.close()
  for (const { line } of lines) form.close(line.key)
  recordChanged({ entity, id: stored.id, how: 'created' })
  return true
}

const encoded = (values: Record<string, string>) =>
  Object.fromEntries(Object.entries(values).map(([field, value]) => [field, encodeURI(value)]))

async function sendOther(form: DrawnForm, stored: Stored, { group, line, title }: TypedLine): Promise<string[]> {
  const { success, data, msg } = await addEntityData(group.entity, valuesOf(form, group.material.children, line.key))
  if (!success) return [`${title}：${msg}`]
  stored.lines.add(line)
  form.close(line.key)
  recordChanged({ entity: group.entity, id: data.record_id, how: 'created' })
  return []
}

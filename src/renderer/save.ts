import { isField } from './controlOf.ts'
import type { DrawnForm, DrawnLines } from './drawnForm.ts'
import { leavesOf } from './drawnLayout.ts'
import { tell } from '@/core/tell.ts'
import { sentText } from '@/fields/fieldType.ts'
import { isSent } from '@/form/controls.ts'
import { type FormLine, isBlank } from '@/form/lines.ts'
import { markMistakes } from '@/form/mistakes.ts'
import type { Material } from '@/material/index.ts'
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

interface TypedLine {
  group: DrawnLines
  line: FormLine
  /** What the user sees above it. */
  title: string
}

/** Lines that nobody has touched count as none. */
const typedLines = (form: DrawnForm): TypedLine[] => form.groups.flatMap(group => group.list.flatMap((line, index) =>
  isBlank(line) ? [] : { group, line, title: `${group.title}${index + 1}` }))

const mistakesIn = (form: DrawnForm): string[] => [
  ...markMistakes(form.controls(), false),
  ...typedLines(form).flatMap(({ line, title }) => markMistakes(line.controls, false).map(text => `${title}：${text}`)),
]

/** What the user may fill in, also where the form hides it. The server refuses a record with anything else. */
const valuesOf = (form: DrawnForm, materials: readonly Material[], line?: string, isDetail = false): Record<string, string> =>
  Object.fromEntries(leavesOf(materials).flatMap(material => {
    const control = form.controlOf(material, line)
    const isBound = isField(material) && material.datasource.field
    return control && isBound && isSent(control) ? [[control.name, sentText(control, isDetail)]] : []
  }))

/** Saves the record, then the lines that are records of their own. Null once the user knows what is not saved, and why. */
export async function saveDrawnForm(form: DrawnForm, stored: Stored): Promise<true | null> {
  const { entity } = form.drawn
  if (!entity) return tell('缺少"主要数据源"定义')
  await form.settle()
  const [mistake] = mistakesIn(form)
  if (mistake) return tell(mistake)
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

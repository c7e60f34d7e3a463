import type { ResponseData } from '@/core/request/types.ts'
import { type DataSource, type FormLayout, type Material, readFieldPermission, readLayout, subFormsOf } from '@/material/index.ts'
import { type FieldPrivileges, GetEntityLayoutById, getFieldPrivilegeInfo, req_getMultiList, req_getSelectList } from '@/services/rendererMetadata.ts'

export type EntitySource = Exclude<DataSource, { type: 'webservice' }>

export interface Option {
  name: string
  value: string
}

/** A form as its company drew it, with all that has to be known before somebody can fill it in. */
export interface DrawnLayout {
  root: FormLayout
  /** Of which it writes records; empty when the layout does not say. */
  entity: string
  /** What the user may do with the fields of each entity that it writes. */
  rights: ReadonlyMap<string, FieldPrivileges>
  /** The choices of each data source that lists some, by its name. */
  options: ReadonlyMap<string, readonly Option[]>
  /** The same, as it was before scripts changed it. */
  again(): DrawnLayout
}

export const sourceNamed = (root: FormLayout, name: string | undefined) =>
  root.datasource.find((source): source is EntitySource => source.name === name && source.type !== 'webservice')

/** Failures are answers, too: without the user's rights, no form is shown. */
export async function loadDrawnLayout(layoutId: string): Promise<DrawnLayout | ResponseData> {
  const reply = await GetEntityLayoutById(layoutId)
  if (!reply.success) return reply
  const { content } = reply.data
  const read = layoutIn(content)
  if (read.msg) console.warn(`Layout ${layoutId}: ${read.msg}`)
  if (!read.success) return Object.assign(reply, { success: false, msg: '表单布局无法识别' })
  const [root] = read.data

  const entity = root.datasource.find((source): source is EntitySource => source.ismain === true && source.type !== 'webservice')?.entityname ?? ''
  const lines = subFormsOf(root).map(({ datasource }) => sourceNamed(root, datasource.datasource)?.entityname ?? '')
  const entities = [...new Set([entity, ...lines])].filter(Boolean)
  const [replies, options] = await Promise.all([Promise.all(entities.map(getFieldPrivilegeInfo)), loadOptions(root)])
  // If the server refuses the user's rights on the lines, the form opens without them: it checks them when the lines are saved.
  const failed = replies.find(({ success, reason }, index) => !success && (reason !== 'refused' || entities[index] === entity))
  if (failed) return failed
  const rights = new Map(entities.map((name, index) => [name, replies[index]!.data ?? {}]))

  function restricted(whole: FormLayout): DrawnLayout {
    readFieldPermission(whole, rights.get(entity), ['show', 'create'], lines.map(name => rights.get(name)), [['show', 'create']])
    return { root: whole, entity, rights, options, again: () => restricted(layoutIn(content).data![0]) }
  }
  return restricted(root)
}

function layoutIn(content: string) {
  try {
    return readLayout((JSON.parse(content) as { datajson: unknown }).datajson)
  } catch {
    return readLayout(null)
  }
}

/** Without an answer, the choices of the layout are offered. */
async function loadOptions(root: FormLayout): Promise<ReadonlyMap<string, readonly Option[]>> {
  const several = leavesOf(root.form).flatMap(material => material.type === 'ConfigMulti' ? material.datasource.datasource ?? [] : [])
  const lists = root.datasource.filter((source): source is EntitySource => source.type === 'dropdownlist')
  const answers = await Promise.all(lists.map(async ({ name, entityname, fieldname }) => {
    const ask = several.includes(name) ? req_getMultiList : req_getSelectList
    const { success, data } = await ask(entityname, fieldname)
    const list = success && data?.[0]
    return list ? [[name, list.values.map(({ label, value }) => ({ name: label, value: value || label }))] as const] : []
  }))
  return new Map(answers.flat())
}

/** Whatever holds no other materials. */
export const leavesOf = (materials: readonly Material[]): Exclude<Material, { children: Material[] }>[] =>
  materials.flatMap(material => 'children' in material ? leavesOf(material.children) : material)

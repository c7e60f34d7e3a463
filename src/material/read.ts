import { isRecord } from './fields.ts'
import { generateID } from './gid.ts'
import { type FormLayout, type Material, materials, type MaterialType } from './materials.ts'
import { type LayoutResult, setData, setMsg } from './result.ts'

export const isMaterialType = (type: unknown): type is MaterialType =>
  typeof type === 'string' && Object.hasOwn(materials, type)

/** The description of one kind of material. */
export const genLayClass = (group: string, type: string) => group === 'form' && isMaterialType(type) && materials[type]

export const missing = 'addLayoutItem error: generate LayoutItem fail, miss entity!'

/** Elements of a kind that nobody here knows are left out, and named in `skipped`. */
function readMaterial(given: unknown, skipped: string[]): Material | FormLayout | undefined {
  const { type, gid } = isRecord(given) ? given : {}
  if (!isMaterialType(type)) {
    skipped.push([type, gid].filter(Boolean).join(' ') || String(given))
    return
  }
  const material = { gid: gid || generateID(type.slice(6)), type, ...materials[type].read(given) } as Material | FormLayout
  const readAll = (children: unknown) => (Array.isArray(children) ? children : [])
    .map(child => readMaterial(child, skipped))
    .filter(child => child && child.type !== 'ConfigContainerForm') as Material[]
  if ('form' in material) material.form = readAll((given as Partial<FormLayout>).form)
  if ('children' in material) material.children = readAll((given as { children?: unknown }).children)
  return material
}

/** The root of the layout is the only element of `data`. What had to be left out is named in `msg`. */
export function readJsonIntoLayout(text?: string): LayoutResult<[FormLayout]> {
  if (!text) return setMsg('miss params on readJsonIntoLayout')
  try {
    return readLayout(JSON.parse(text))
  } catch (error) {
    return setMsg(`readJsonIntoLayout error：${(error as Error).message}`)
  }
}

/** The same for a layout that came inside other data. The values in it become part of the answer. */
export function readLayout(given: unknown): LayoutResult<[FormLayout]> {
  const root: unknown = (given as unknown[] | null | undefined)?.[0]
  const skipped: string[] = []
  const layout = isRecord(root) && root.type === 'ConfigContainerForm' && readMaterial(root, skipped) as FormLayout
  if (!layout) return setMsg(`readJsonIntoLayout error：${missing}`)
  return setData([layout], skipped.length ? `${missing} ${skipped.join(', ')}` : '')
}

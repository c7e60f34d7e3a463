import { isRecord } from './fields.ts'
import type { FormLayout, Material, MaterialOf } from './materials.ts'

/** The rights of one user on one field; what is not said is allowed. */
export interface FieldRights {
  readable?: boolean
  createable?: boolean
  writable?: boolean
}

export type FieldPermission = Record<string, FieldRights | null>

/** "show" asks for `readable`, "create" for `createable`, "update" for `writable`. */
export type Operation = 'show' | 'create' | 'update'

type SubForm = MaterialOf<'ConfigSubForm'>
type Container = FormLayout | Material

const inside = (container: Container) =>
  'form' in container ? container.form : 'children' in container ? container.children : []

const isSubForm = (material: Material): material is SubForm => material.type === 'ConfigSubForm'

/** The materials of a container and of the groups, tabs and grids in it; lines keep theirs. */
const walk = (container: Container): Material[] =>
  inside(container).flatMap(material => isSubForm(material) ? material : [material, ...walk(material)])

/** All groups of lines in the order in which `readFieldPermission` takes their rights: first those of the top level. */
export function subFormsOf(form: Container): SubForm[] {
  const top = inside(form).filter(isSubForm)
  return [...top, ...walk(form).filter(isSubForm).filter(subForm => !top.includes(subForm))]
}

function restrict(material: Material, permission: FieldPermission, operations: Operation[]) {
  if (!('datasource' in material) || !('field' in material.datasource) || 'children' in material) return
  const { datasource } = material
  const rights = datasource.field && Object.hasOwn(permission, datasource.field) && permission[datasource.field]
  if (!rights) return
  const isRefused = (operation: Operation, right: keyof FieldRights) =>
    operations.includes(operation) && right in rights && !rights[right]
  if (isRefused('show', 'readable')) material.visible = false
  if (isRefused('create', 'createable')) datasource.addmode_behavior = 'readonly'
  if (isRefused('update', 'writable')) datasource.editmode_behavior = 'readonly'
}

/**
 * Hides and locks what the user may not see or fill in. Takes the rights on the form's entity and, in the order of
 * `subFormsOf`, those on the entities of its lines; the first list of operations serves them all.
 */
export function readFieldPermission<Node extends Container>(
  node: Node | undefined,
  permission: FieldPermission | undefined,
  operations: Operation[],
  linePermissions: (FieldPermission | undefined)[] = [],
  [lineOperations]: Operation[][] = [],
): Node | false {
  if (!isRecord(node)) return false
  if (!isRecord(permission) || !Array.isArray(operations)) return node
  for (const material of walk(node)) restrict(material, permission, operations)
  if (!Array.isArray(lineOperations)) return node
  subFormsOf(node).forEach((subForm, index) => {
    const rights = linePermissions[index]
    if (isRecord(rights)) for (const material of subForm.children) restrict(material, rights, lineOperations)
  })
  return node
}

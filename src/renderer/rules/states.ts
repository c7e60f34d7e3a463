/*
 * Walks an element tree from the top down and works out for each element whether it is hidden, how
 * far it is closed to the user, and whether it is demanded. Layout gives the defaults, the orders
 * of rules override them, and rights limit both. Being hidden and the entity whose rights count
 * are handed down from container to content.
 */
import { isLeftOut } from '../containers/leftOut.ts'
import { type DrawnLayout, sourceNamed } from '../drawnLayout.ts'
import type { Order } from './conditions.ts'
import type { FormControl } from '@/fields/control.ts'
import type { FormLayout, Material, MaterialType } from '@/material/index.ts'

/** What the user can do with an element. */
export interface State {
  isHidden: boolean
  access: FormControl['access']
  isDemanded: boolean
}

/** These are never filled in by hand. */
const fixed: Partial<Record<MaterialType, FormControl['access']>> = { ConfigText: 'settled', ConfigAutoNumber: 'locked' }

/** The state of all that stands in a form, or in one of its containers: layout and rules say what, within the user's rights. */
export function statesOf({ root, entity, rights }: DrawnLayout, told: ReadonlyMap<string, Order>, top: FormLayout | Material = root) {
  const states = new Map<Material, State>()

  function visit(container: FormLayout | Material, isInHidden: boolean, of: string) {
    for (const material of contentOf(container)) {
      // An order that is undefined leaves the word to the layout, while false overrides it: hence
      // ?? below, not ||.
      const { isShown, isLocked, isDemanded } = told.get(material.gid) ?? {}
      const { field, isReadOnly, isRequired } = bindingOf(material)
      const { readable = true, createable = true } = rights.get(of)?.[field] ?? {}
      const isHidden = isInHidden || !readable || isLeftOut(material, container) || !(isShown ?? material.visible)
      // Without the right to create, access is 'locked' whatever else is said. Next comes the
      // fixed type, so 'unReadonly' opens a read-only field but never a ConfigText. Undefined
      // means open.
      states.set(material, {
        isHidden,
        access: createable ? fixed[material.type] ?? (isLocked ?? isReadOnly ? 'settled' : undefined) : 'locked',
        isDemanded: isDemanded ?? isRequired,
      })
      // Hidden containers are entered too, so that their content gets a state as well.
      visit(material, isHidden, entityIn(material) ?? of)
    }
  }

  const entityIn = (material: FormLayout | Material) =>
    material.type === 'ConfigSubForm' ? sourceNamed(root, material.datasource.datasource)?.entityname : undefined

  // The top itself gets no state, and its being hidden is not passed on.
  visit(top, false, entityIn(top) ?? entity)
  return states
}

export const contentOf = (container: FormLayout | Material) =>
  'form' in container ? container.form : 'children' in container ? container.children : []

function bindingOf(material: Material) {
  const source = 'datasource' in material && 'field' in material.datasource ? material.datasource : undefined
  return {
    field: source?.field ?? '',
    isReadOnly: source?.addmode_behavior === 'readonly',
    isRequired: 'expression' in material && material.expression.some(({ type }) => type === 'required'),
  }
}

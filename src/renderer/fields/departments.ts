import { onlyOne } from './onlyOne.ts'
import { tell } from '@/core/tell.ts'
import type { Branch, FoundRecord } from '@/fields/control.ts'
import { type BusinessUnit, req_bizunit_tree } from '@/services/universal/records.ts'

/** Departments, level by level; the server sends all that the user may know of. */
export function departments() {
  let units: readonly BusinessUnit[] = []
  const isTop = ({ parentBusinessUnitId: parent }: BusinessUnit) => !units.some(({ businessUnitId }) => businessUnitId === parent)
  return async (parent: string): Promise<Branch[] | null> => {
    if (!parent) {
      const { success, data, msg } = await req_bizunit_tree()
      if (!success) return tell(msg)
      units = data
    }
    return units.filter(unit => parent ? unit.parentBusinessUnitId === parent : isTop(unit))
      .map(({ businessUnitId: id, name }) => ({ id, name }))
  }
}

/** One of them by its id or name, if there is one; null when nobody can say now. */
export async function departmentNamed(text: string): Promise<FoundRecord | undefined | null> {
  const { success, data } = await req_bizunit_tree()
  const found = success && (data.find(({ businessUnitId }) => businessUnitId === text) ?? onlyOne(data.filter(({ name }) => name === text)))
  return found ? { id: found.businessUnitId, name: found.name } : success ? undefined : null
}

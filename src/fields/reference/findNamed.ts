import type { FieldValue, FormControl, FoundRecord } from '../control.ts'
import { chosenValue, findRecords, shownFields } from './findRecords.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'

/** The records that texts name, by their ids or their exact names. What names none or several is left out. */
export async function findNamed(texts: readonly string[], control: FormControl): Promise<FieldValue | null> {
  const [nameField = ''] = shownFields(control)
  const found = await Promise.all(texts.map(async (name): Promise<FoundRecord[]> => {
    const named = (await findRecords(control, { keyword: name }))?.filter(record => record[nameField] === name) ?? []
    if (named.length) return named.length === 1 ? named : []
    const { success, data } = await req_GetEntityCascade(name, control.entity, control.name)
    return success && data?.value ? [{ id: name, [nameField]: data.value }] : []
  }))
  return found.flat().length ? chosenValue(control, found.flat()) : null
}

import type { OpenForm } from './openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { chosenValue, findRecords } from '@/fields/reference/findRecords.ts'
import { isChanged } from '@/form/controls.ts'
import type { FormSection } from '@/form/form.ts'
import type { ParentRecord } from '@/form/recordEffects.ts'
import type { Query } from '@/platform/index.ts'

export function parentIn({ referenceFieldName = '', relevantId = '', relevantKey = '' }: Query): ParentRecord | undefined {
  const [field = ''] = referenceFieldName.split(',')
  return field && relevantId ? { field, id: relevantId, idField: relevantKey } : undefined
}

/** Puts its id into the field that the new form has for it, also where users may not choose it. */
export function placeParent(sections: readonly FormSection[], { field, id }: ParentRecord) {
  const control = sections.flatMap(({ controls }) => controls).find(({ name }) => name === field)
  if (control) Object.assign(control, { g_value: '', g_fieldValue: id, sentBefore: id })
}

/** What is sent besides the fields, where none of these is for the parent. What the form has made belongs to that already. */
export const parentApart = ({ parent, storedId, overwrites, control }: OpenForm): Record<string, string> =>
  parent && (!storedId || overwrites) && !control(parent) ? { [parent.field]: parent.id } : {}

/** Once its name is known, the field shows it, and the form asks what follows. Without an answer, the id alone is saved. */
export const nameParent = (form: OpenForm, { field, id, idField }: ParentRecord) => form.plan('parent', 0, async () => {
  const control = form.control({ field })
  if (control?.g_fieldValue !== id || control.g_value || !idField) return undefined
  const [parent] = await findRecords(control, {}, { type: 'AND', filters: [{ fieldName: idField, operator: '=', value: id }] }) ?? []
  return () => {
    if (!parent) return
    const entered = [form.controls(), ...form.lines.list.map(({ controls }) => controls)].flat().filter(isChanged)
    form.change({ field }, chosenValue(control, [parent]), { cause: 'parent', after: { chain: 0, kept: new Set(entered) } })
  }
})

/** Whether a field names the parent, or was filled by what came with that. */
export function isInherited(form: OpenForm, control: FormControl, above: readonly FormControl[] = []): boolean {
  const { filledBy } = control
  return control.name === form.parent?.field || !!filledBy && !above.includes(filledBy) && isInherited(form, filledBy, [...above, control])
}

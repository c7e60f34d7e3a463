import type { OpenForm } from './openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { chosenValue, findRecords } from '@/fields/reference/findRecords.ts'
import { newControl, newSection } from '@/form/controls.ts'
import type { FormSection } from '@/form/form.ts'
import type { Query } from '@/platform/index.ts'

/** The record on whose page a new one is begun. That belongs to it, unless the user chooses differently. */
export interface ParentRecord {
  /** The field of the new record that names it. */
  field: string
  id: string
  idField: string
}

export function parentIn({ referenceFieldName = '', relevantId = '', relevantKey = '' }: Query): ParentRecord | undefined {
  const [field = ''] = referenceFieldName.split(',')
  return field && relevantId ? { field, id: relevantId, idField: relevantKey } : undefined
}

/** Puts its id into the new form: also where users may not choose it, or the layout leaves it out. Without a label, nobody sees it. */
export function placeParent(sections: FormSection[], { field, id }: ParentRecord) {
  const control = sections.flatMap(({ controls }) => controls).find(({ name }) => name === field)
  if (control) Object.assign(control, { g_value: '', g_fieldValue: id, sentBefore: id, access: control.access && 'settled' })
  else sections.push(newSection('', [newControl({ name: field, label: '', type: 'reference', hidden: true, g_fieldValue: id })]))
}

/** Once its name is known, the field shows it, and the form asks what follows. Without an answer, the id alone is saved. */
export const nameParent = (form: OpenForm, { field, id, idField }: ParentRecord, control: FormControl) => form.plan('parent', 0, async () => {
  if (!control.label || !idField) return undefined
  const [parent] = await findRecords(control, {}, { type: 'AND', filters: [{ fieldName: idField, operator: '=', value: id }] }) ?? []
  return () => {
    const isAwaited = control.g_fieldValue === id && !control.g_value
    if (parent && isAwaited) form.change({ field }, chosenValue(control, [parent]), { cause: 'parent' })
  }
})

/** Whether a field names the parent, or was filled by what came with that. */
export function isInherited(form: OpenForm, control: FormControl, above: readonly FormControl[] = []): boolean {
  const { filledBy } = control
  return control.name === form.parent?.field || !!filledBy && !above.includes(filledBy) && isInherited(form, filledBy, [...above, control])
}

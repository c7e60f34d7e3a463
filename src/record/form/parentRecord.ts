import type { OpenForm } from './openForm.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { chosenValue, findRecords } from '@/fields/reference/findRecords.ts'
import type { Query } from '@/platform/index.ts'

/** A record that is made on the page of another one belongs to that, unless the user chooses differently. */
export async function belongToParent(form: OpenForm, { referenceFieldName = '', relevantId = '', relevantKey = '' }: Query) {
  const [field = ''] = referenceFieldName.split(',')
  if (!field) return
  let isOffered = false
  form.onSave(async ({ values }) => {
    if (!isOffered) values[field] ||= relevantId
    return true
  })

  // The field shows the parent if that is among the records that it offers. Otherwise, it gets the parent when the form is
  // saved.
  const control = form.control({ field })
  if (!control || !relevantKey) return
  const isParent: FilterGroup = { type: 'AND', filters: [{ fieldName: relevantKey, operator: '=', value: relevantId }] }
  const [parent] = await findRecords(control, {}, isParent) ?? []
  isOffered = !!parent
  if (parent && !control.g_fieldValue) form.change({ field }, chosenValue(control, [parent]), { cause: 'parent' })
}

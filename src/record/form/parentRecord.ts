import type { OpenForm } from '../family.ts'
import { quoteLiteral } from '@/core/condition.ts'
import type { Query } from '@/platform/index.ts'
import { req_GetEntityLookUpSearch } from '@/services/universal/forms.ts'

/** A record that is made on the page of another one belongs to that one, unless the user chooses differently. */
export async function belongToParent(form: OpenForm, { referenceFieldName = '', relevantId = '', relevantKey = '' }: Query) {
  const [field = ''] = referenceFieldName.split(',')
  if (!field) return
  form.onSave(async ({ values }) => {
    values[field] ||= relevantId
    return true
  })

  // It is shown when it is among the records that the field may hold.
  const control = form.control({ field })
  if (!control) return
  const { name, entity, showFields = '', to = '', nameField } = control
  const condition = relevantKey && `${relevantKey} = ${quoteLiteral(relevantId)}`
  const { success, data } = await req_GetEntityLookUpSearch('', name, entity, showFields, to, condition, 0)
  const [found] = success ? Array.isArray(data) ? data : data.data : []
  const shown = found?._fields.find(({ _fieldName }) => _fieldName === nameField)
  if (!shown || control.g_fieldValue) return
  form.change({ field }, { g_value: shown._fieldValue, g_fieldValue: relevantId }, { cause: 'parent' })
}

import type { FieldValue, FormControl, FoundRecord } from '../control.ts'
import { type FilterGroup, writeLookUp } from '@/core/condition.ts'
import { tell } from '@/core/tell.ts'
import { req_GetEntityLookUpSearch } from '@/services/universal/forms.ts'
import { withoutMarks } from '@/utils/calls/numbers.ts'
import { pageSize } from '@/utils/pager.ts'
import { accountIn } from '@/utils/tools/account.ts'

/** A reference field, or what stands for one. */
type Reference = Pick<FormControl, 'name' | 'entity' | 'to' | 'nameField' | 'showFields' | 'referenceFilterCondition' | 'offerCondition' | 'records'>

export const shownFields = ({ nameField = '', showFields = '' }: Reference) =>
  [...new Set([nameField, ...showFields.split(',')])].filter(Boolean)

/** A page of the records that a reference field may hold; null once the user knows why there is none. */
export async function findRecords(
  reference: Reference, { keyword = '', page = 1, group = '' } = {}, narrowed = reference.referenceFilterCondition,
): Promise<FoundRecord[] | null> {
  const typed = withoutMarks(keyword)
  const found = await findTyped(reference, { keyword: typed, page, group }, narrowed)
  // As in lists, a number that was copied from a phone may be stored so, or without blanks and country.
  const number = accountIn(typed)
  return found?.length === 0 && number !== typed ? findTyped(reference, { keyword: number, page, group }, narrowed) : found
}

async function findTyped(
  reference: Reference, { keyword, page, group }: { keyword: string; page: number; group: string }, narrowed?: FilterGroup,
): Promise<FoundRecord[] | null> {
  const { name, entity, to = '', offerCondition, records } = reference
  if (records) return records.find({ keyword, page, group }, narrowed)
  const fields = shownFields(reference)
  const chosen = writeLookUp({
    type: 'AND',
    filters: group ? [{ fieldName: 'subjectId', operator: '=', value: group }] : [],
    children: narrowed && [narrowed],
  })
  const condition = [chosen, offerCondition].filter(Boolean).join()
  const { success, data, msg } = await req_GetEntityLookUpSearch(keyword, name, entity, fields.join(), to, condition, (page - 1) * pageSize)
  if (!success) return tell(msg)
  return (Array.isArray(data) ? data : data.data).filter(({ _fields }) => _fields.length).map(({ _fields }) => ({
    ...Object.fromEntries(_fields.map(({ _fieldName, _displayLabel, _fieldValue }) =>
      [_fieldName, _fieldName === fields[0] || !_fieldValue ? _fieldValue : `${_displayLabel}: ${_fieldValue}`])),
    id: _fields[0]!._fieldValue,
  }))
}

/** What a field holds of the records that were chosen for it. */
export function chosenValue(reference: Reference, records: readonly FoundRecord[]): FieldValue {
  const [name = ''] = shownFields(reference)
  return { g_value: records.map(record => record[name]).join(), g_fieldValue: records.map(({ id }) => id).join() }
}

/** The records that a field holds. */
export function chosenRecords(control: FormControl): FoundRecord[] {
  const [name = ''] = shownFields(control)
  const names = String(control.g_value).split(',')
  return control.g_fieldValue ? control.g_fieldValue.split(',').map((id, index) => ({ [name]: names[index] ?? '', id })) : []
}

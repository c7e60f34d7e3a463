import type { OpenForm } from './openForm.ts'
import { storage } from '@/core/storage.ts'
import { type FieldValue, type FormControl, plainText } from '@/fields/control.ts'
import { pictureMark, storedFiles } from '@/fields/files.ts'
import { chosenValue, findRecords, type FoundRecord, shownFields } from '@/fields/reference/findRecords.ts'
import type { Cause } from '@/form/causes.ts'
import type { Form, Place } from '@/form/form.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** What was read out of a text and pictures, for the form that opens next. */
    'ai-form-data': AiFormData
  }
}

interface AiFormData {
  entityName: string
  mainData: ReadItem[]
  detailData: ReadItem[][]
}

/** Pictures are stored already. */
interface ReadItem {
  fieldName: string
  fieldValue: string | number | { params: { urlForSave: string } }[]
}

const byChoice: readonly Cause[] = ['mappedByChoice', 'cascadedByChoice']

/** Fills a new form with what was read for it. */
export async function applyAiFormData(form: OpenForm) {
  const data = storage.get('ai-form-data')
  storage.remove('ai-form-data')
  if (data?.entityName === form.entity) await enterRead(form, data.mainData, data.detailData)
}

/** Enters what was read elsewhere as if the user had. With `details`, the form then has these lines alone. */
export async function enterRead(form: Form, items: readonly ReadItem[], details?: readonly (readonly ReadItem[])[]) {
  /** What chosen records bring arrives late, and does not take the place of what was read; until the user chooses. */
  const read = new Map<string, FieldValue | string>()
  form.onChange(({ field, line, cause, chain }) => {
    const value = read.get(`${line} ${field}`)
    if (value !== undefined && byChoice.includes(cause)) form.change({ field, line }, value, { chain: chain + 1 })
  })

  async function fill(found: readonly ReadItem[], line?: string) {
    const places = found.flatMap(({ fieldName: field, fieldValue }) => {
      const control = form.control({ field, line })
      return control && !control.access ? [{ place: { field, line }, control, fieldValue }] : []
    })
    const references = places.filter(({ control }) => isReference(control))
    const named = await Promise.all(references.map(({ control, fieldValue }) => findNamed(control, String(fieldValue))))
    references.forEach(({ place, control }, index) => {
      if (named[index]!.length) enter(place, chosenValue(control, named[index]!), 'chosen')
    })
    for (const { place, control, fieldValue } of places) if (!isReference(control)) enter(place, valueOf(control, fieldValue), 'entered')
  }

  function enter(place: Place, value: FieldValue | string, cause: Cause) {
    read.set(`${place.line} ${place.field}`, value)
    form.change(place, value, { cause })
  }

  await fill(items)
  const [lines] = form.groups
  if (details && lines) {
    for (const [index, line] of details.entries()) await fill(line, (lines.list[index] ?? lines.add()).key)
    for (const line of lines.list.slice(details.length)) lines.remove(line)
  }
  form.onChange(({ cause }) => { if (cause === 'chosen') read.clear() })
}

const isReference = ({ type }: FormControl) => type === 'reference' || type === 'referencelist'

/** The records that a text names, by their ids or their exact names. What names none or several is left out. */
async function findNamed(control: FormControl, text: string): Promise<FoundRecord[]> {
  const [nameField = ''] = shownFields(control)
  const found = await Promise.all((control.type === 'referencelist' ? text.split(',') : [text]).map(async name => {
    const named = (await findRecords(control, { keyword: name }))?.filter(record => record[nameField] === name) ?? []
    if (named.length) return named.length === 1 ? named : []
    const { success, data } = await req_GetEntityCascade(name, control.entity, control.name)
    return success && data?.value ? [{ id: name, [nameField]: data.value }] : []
  }))
  return found.flat()
}

/** Choices are named by label, or else counted from 0. */
function valueOf({ type, g_value, g_pickListOptions = [] }: FormControl, value: ReadItem['fieldValue']): FieldValue | string {
  if (Array.isArray(value)) return { g_value: storedFiles(pictureMark, '', value.map(({ params }) => params.urlForSave).join(pictureMark)) }
  const text = String(value)
  // The coordinates of the address before do not belong to it.
  if (type === 'location' && text !== g_value) return { ...plainText(text), lnglat: '' }
  if (type !== 'picklist' || !text) return text
  return (g_pickListOptions.find(({ lable }) => lable === text) ?? g_pickListOptions[Number(text)])?.value ?? text
}

import type { OpenForm } from './openForm.ts'
import { storage } from '@/core/storage.ts'
import type { FieldValue } from '@/fields/control.ts'
import { typeOf } from '@/fields/fieldType.ts'
import { fileMark } from '@/fields/files.ts'
import { type Cause, causes } from '@/form/causes.ts'
import type { Form, Place } from '@/form/form.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    'ai-form-data': AiFormData
  }
}

interface AiFormData {
  entityName: string
  mainData: ReadItem[]
  detailData: ReadItem[][]
}

interface ReadItem {
  fieldName: string
  fieldValue: string | number | { params: { urlForSave: string } }[]
}

export async function applyAiFormData(form: OpenForm) {
  const data = storage.get('ai-form-data')
  storage.remove('ai-form-data')
  if (data?.entityName === form.entity) await enterRead(form, data.mainData, data.detailData)
}

/** Fills the form as if the user did. `details` take the place of the lines that the form has. */
export async function enterRead(form: Form, items: readonly ReadItem[], details?: readonly (readonly ReadItem[])[]) {
  /** What chosen records bring comes late, and must not replace what was read. Once the user changes a field, that counts. */
  const read = new Map<string, FieldValue | string>()
  /** The places that the user filled while records were looked up. */
  const taken = new Set<string>()
  form.onChange(change => {
    const { field, line, cause, chain } = change
    const value = read.get(`${line} ${field}`)
    if (value === undefined && causes[cause].isEntered && !chain) taken.add(`${line} ${field}`)
    if (value !== undefined && causes[cause].followsChoice) form.change({ field, line }, value)
  })

  async function fill(found: readonly ReadItem[], line?: string) {
    const meant = await Promise.all(found.map(async ({ fieldName: field, fieldValue }) => {
      const control = form.control({ field, line })
      const text = textOf(fieldValue)
      return { field, value: control && !control.access ? await (typeOf(control).understand?.(text, control) ?? text) : null }
    }))
    // Records come first, because other fields follow them.
    for (const isText of [false, true]) for (const { field, value } of meant) {
      if (value !== null && (typeof value === 'string') === isText) enter({ field, line }, value, isText ? 'entered' : 'chosen')
    }
  }

  function enter(place: Place, value: FieldValue | string, cause: Cause) {
    if (taken.has(`${place.line} ${place.field}`)) return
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

/** The value of pictures and files is where they are stored. */
const textOf = (value: ReadItem['fieldValue']) =>
  Array.isArray(value) ? value.map(({ params }) => params.urlForSave).join(fileMark) : String(value)

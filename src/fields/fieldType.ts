import type { FormControl } from './control.ts'
import type { FilterKind } from './filters.ts'
import type { EntityField } from '@/services/universal/records.ts'

/** What a record page draws of a field. */
export interface ShownValue {
  text?: string
  tags?: { label: string; color?: string }[]
  pictures?: string[]
  files?: { address: string; size?: string }[]
}

/** What is particular to a type of field. The folder has the server's name of the type. */
export interface FieldType {
  /** How a value of a list reads; without any of these three, as it is. */
  read?(value: string): string
  tags?(value: string): string[]
  /** Addresses. */
  pictures?(value: string): string[]
  /** How lists are narrowed by such fields; without it, they are not. */
  filter?: FilterKind
  /** What a control holds of a stored field; without this, its text and its stored value. */
  merge?(field: EntityField, control: FormControl): Partial<FormControl>
  /** What is drawn of it; without this, its value as text. */
  show?(control: FormControl): ShownValue
  /** Marks a text that a tap opens. */
  icon?(control: FormControl): string | undefined
  /** What opens then; records are opened by the page. */
  open?(control: FormControl): unknown
}

const folders = import.meta.glob<FieldType>('./*/index.ts', { eager: true, import: 'default' })

/** A type without a folder is plain text. */
export const fieldType = (name: string | undefined): FieldType => folders[`./${name}/index.ts`] ?? {}

/** The mobile phone of a user is text to the server, and can be called all the same. */
export const typeOf = ({ type, name }: FormControl) => fieldType(name === 'mobilePhone' ? 'phone' : type)

export const showField = (control: FormControl): ShownValue =>
  typeOf(control).show?.(control) ?? { text: String(control.g_value ?? '') }

/** A control with what a record has stored in its field. */
export const mergeField = (control: FormControl, field: EntityField): FormControl => ({
  ...control,
  g_value: field.label || field.fieldValue,
  g_fieldValue: field.fieldValue,
  ...typeOf(control).merge?.(field, control),
})

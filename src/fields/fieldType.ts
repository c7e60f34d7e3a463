import { type FieldValue, type FormControl, plainText } from './control.ts'
import { isPending } from './files.ts'
import type { FilterKind } from './filters.ts'
import { wholeLetters } from '@/core/wholeLetters.ts'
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
  /** Values that need room stand below their label, short ones beside it; without this, the length of the label decides. */
  stands?: 'below' | 'beside'
  /** One figure among others, where a line is summed up. */
  isNumber?: boolean
  /** Rules compare what is stored of it, always or unless their form compares what is shown; without this, what is shown. */
  comparesStored?: 'always' | 'usually'
  /** Marks a text that a tap opens. */
  icon?(control: FormControl): string | undefined
  /** What opens then; records are opened by the page. */
  open?(control: FormControl): unknown

  /** What a new record has in the field; without this, the default of the layout. */
  start?(control: FormControl): Partial<FormControl>
  /** The keyboard for what is typed right into a form's line; types with `choose` or an `Editor.vue` need none. */
  keyboard?: 'text' | 'lines' | 'decimal' | 'tel' | 'url'
  /** What a tap on the line lets the user choose; null when they thought better of it. */
  choose?(control: FormControl): Promise<FieldValue | null>
  /** What a text does that was typed, or that a formula or a script gives; without this, it is the value. */
  enter?(text: string, control: FormControl): FieldValue
  /**
   * What a text means that was read elsewhere, in a message or a register; without this, the same as if it had been typed.
   * Null when it means nothing here.
   */
  understand?(text: string, control: FormControl): FieldValue | string | Promise<FieldValue | null>
  /**
   * What the server gets; without this, the stored value. Lines of documents have some ways of their own. It has to read the
   * same when it comes back, or a lost answer doubles the record.
   */
  send?(control: FormControl, inLine: boolean): string
  /** Without this, an empty value is one of which nothing is sent. */
  isEmpty?(control: FormControl): boolean
  /** Why the value cannot be saved. */
  mistake?(control: FormControl): string | undefined
  /** Belongs to one record alone: a copy starts without it. */
  isOwn?: boolean
  /** What a copy has of it; without this, all. */
  copy?(control: FormControl): FieldValue
  /** Of a list that a colleague changed, too: what it holds then. `before` is what the server would have got of it at first. */
  join?(control: FormControl, stored: FormControl, before: string): FieldValue
}

const folders = import.meta.glob<FieldType>('./*/index.ts', { eager: true, import: 'default' })
const types = new Map(Object.entries(folders).map(([path, type]) => [path.split('/')[1]!, type]))

/** A type without a folder is plain text. */
export const fieldType = (name = ''): FieldType => types.get(name) ?? {}

const trees = ['Subject', 'Area']

/** The mobile phone of a user is text to the server, and can be called all the same. */
export const typeOf = ({ type, name, to = '', productId, branches }: FormControl) =>
  fieldType(name === 'mobilePhone' ? 'mobilephone' : branches || trees.includes(to) ? 'branch' : productId ? 'serialNumbers' : type)

export const showField = (control: FormControl): ShownValue =>
  typeOf(control).show?.(control) ?? { text: String(control.g_value ?? '') }

const longLabel = 12

/** The value needs the whole width, under its label. */
export function standsBelow(control: FormControl): boolean {
  if (control.isStacked || control.isSpread) return true
  const { stands } = typeOf(control)
  return stands ? stands === 'below' : control.label.length > longLabel
}

/** The classes of a form's field that say where its label is. */
export function placeOfLabel(control: FormControl) {
  const isBelow = standsBelow(control)
  return { 'form-field--below': isBelow, 'form-field--inline': !isBelow && control.isInline, 'form-field--bare': control.isUnlabelled }
}

/** What stands in a field that waits for its value. */
export const hintOf = (control: FormControl) =>
  control.isUnread ? '不可查看，可重新填写' : control.desc ?? (typeOf(control).keyboard ? '请输入' : '请选择')

/** A control with what a record has stored in its field. */
export function mergeField(control: FormControl, field: EntityField): FormControl {
  const { label, fieldValue = '', productId = control.productId, serialData } = field
  const counts = (productId || control.productId) && { productId, serialData }
  const merged = { ...control, g_value: label || fieldValue, g_fieldValue: fieldValue, ...counts }
  return { ...merged, ...typeOf(merged).merge?.(field, control) }
}

/** A control of a new record. */
export const startField = (control: FormControl): FormControl =>
  ({ ...control, ...typeOf(control).start?.(control) ?? plainText(control.defaultValue) })

/** A control as the copy of its record or line has it. */
export const copyField = (control: FormControl): FormControl =>
  typeOf(control).isOwn ? startField(control) : { ...control, ...typeOf(control).copy?.(control) }

export const enterText = (control: FormControl, text: string): FieldValue =>
  typeOf(control).enter?.(text, control) ?? plainText(text)

export function sentText(control: FormControl, inLine = false): string {
  const sent = typeOf(control).send?.(control, inLine)
  if (sent !== undefined) return wholeLetters(sent)
  // What a record or a formula brings may be missing, or a number.
  const text = wholeLetters(String(control.g_fieldValue ?? ''))
  return inLine ? text.trim() : text
}

export const isEmpty = (control: FormControl): boolean =>
  !isPending(control) && (typeOf(control).isEmpty?.(control) ?? !sentText(control))

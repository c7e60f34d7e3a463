import type { DatePrecision } from './dateColumns.ts'

export interface ModalOptions {
  title?: string
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  confirmColor?: string
}

export interface FieldOptions {
  value?: string
  placeholder?: string
  maxlength?: number
  secret?: boolean
  keyboard?: 'tel'
  /** Keeps asking until it returns true. A text says what is wrong; null, that the same may be sent again. */
  accepts?: (text: string) => Promise<true | string | null>
}

export interface SheetAction {
  text: string
  hint?: string
  danger?: boolean
  disabled?: boolean
}

export interface PickOptions {
  title?: string
  columns: readonly (readonly string[])[]
  chosen?: readonly number[]
  clearable?: boolean
}

export interface DateOptions {
  title?: string
  /** Dates are texts: `2026-03-01 08:30`. */
  value?: string
  fields?: DatePrecision
  min?: string
  max?: string
  clearable?: boolean
}

import type { SheetAction } from './ActionSheet.vue'
import type { DatePrecision } from './dateColumns.ts'
import ModalDialog from './ModalDialog.vue'
import { ask } from './questions.ts'

export type { DatePrecision, SheetAction }
export { withdrawQuestions } from './questions.ts'

export interface ModalOptions {
  title?: string
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  confirmColor?: string
  /** The confirming button comes first, as on Android phones. */
  confirmFirst?: boolean
}

/** True when the user confirmed. */
export const modal = async (options: ModalOptions) => await ask<true>(ModalDialog, options) === true

/** Something that the user has to have read. */
export const notice = (content: string) => modal({ title: '提醒', content, showCancel: false, confirmText: '确认' })

export interface PromptOptions extends Omit<ModalOptions, 'showCancel'> {
  value?: string
  placeholder?: string
  maxlength?: number
  /** The text is a password. */
  secret?: boolean
  /** Keeps asking until it answers true; it tells the user what was wrong. */
  accepts?: (text: string) => Promise<boolean>
}

/** The text that the user typed; null when they cancelled. */
export function prompt({ value, placeholder, maxlength, secret, accepts, ...options }: PromptOptions) {
  return ask<string>(ModalDialog, { ...options, field: { value, placeholder, maxlength, secret, accepts } })
}

/** Lets the user choose one of a few things: its position, or null when nothing was chosen. */
export async function actionSheet(actions: readonly (string | SheetAction)[], title?: string) {
  return ask<number>((await import('./ActionSheet.vue')).default, { actions, title })
}

export interface PickOptions {
  title?: string
  /** One to three columns of texts. */
  columns: readonly (readonly string[])[]
  /** The chosen row of each column. */
  chosen?: readonly number[]
  clearable?: boolean
}

/** The chosen row of each column; an empty list when the user cleared the choice, null when they cancelled. */
export async function singlePullDown(options: PickOptions) {
  return ask<number[]>((await import('./ColumnSheet.vue')).default, options)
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

/** The chosen date down to the asked precision; an empty text when the user cleared it, null when they cancelled. */
export async function pickDate(options: DateOptions = {}) {
  return ask<string>((await import('./DateSheet.vue')).default, options)
}

/** Shows pictures over the whole phone until the user closes them. */
export async function previewPictures(pictures: readonly string[], start = 0, onLongPress?: (index: number) => void) {
  await ask((await import('./PicturePreview.vue')).default, { pictures, start, onLongPress })
}

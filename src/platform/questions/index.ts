import { askPart } from '../parts.ts'
import ModalDialog from './ModalDialog.vue'
import type { DateOptions, FieldOptions, ModalOptions, PickOptions, SheetAction } from './options.ts'
import { ask, questionThatSays } from './questions.ts'

export type { DatePrecision } from './dateColumns.ts'
export { isAnswering, questionThatSays, withdrawQuestions } from './questions.ts'
export { default as QuestionSheet } from './QuestionSheet.vue'

/** True when the user confirmed. What an open dialog says already is not asked again. */
export async function modal(options: ModalOptions): Promise<boolean> {
  const shown = options.showCancel === false && options.content ? questionThatSays(options.content) : undefined
  return await (shown ? shown.answered : ask<true>(ModalDialog, options)) === true
}

/** For what the user has to read. Without a text, nothing opens. */
export const notice = async (content: string): Promise<boolean> =>
  !!content && modal({ title: '提醒', content, showCancel: false, confirmText: '确认' })

export function prompt(
  { value, placeholder, maxlength, secret, keyboard, accepts, ...options }: Omit<ModalOptions, 'showCancel'> & FieldOptions,
) {
  return ask<string>(ModalDialog, { ...options, field: { value, placeholder, maxlength, secret, keyboard, accepts } })
}

/** The position of the chosen entry, or null. */
export async function actionSheet(actions: readonly (string | SheetAction)[], title?: string) {
  return askPart<number>(() => import('./ActionSheet.vue'), { actions, title })
}

let sheets: Promise<unknown> | undefined

/** Loads the sheets for choices and dates ahead: they then open at once, and without a network. */
export function prepareSheets() {
  sheets ??= Promise.all([import('./ActionSheet.vue'), import('./DateSheet.vue')]).catch(() => { sheets = undefined })
}

/** The chosen row of each column; an empty list when the user cleared the choice, null when they cancelled. */
export async function singlePullDown(options: PickOptions) {
  return askPart<number[]>(() => import('./ColumnSheet.vue'), options)
}

/** The chosen date down to the asked precision; an empty text when the user cleared it, null when they cancelled. */
export async function pickDate(options: DateOptions = {}) {
  return askPart<string>(() => import('./DateSheet.vue'), options)
}

export async function previewPictures(pictures: readonly string[], start = 0, onLongPress?: (index: number) => void) {
  await askPart(() => import('./PicturePreview.vue'), { pictures, start, onLongPress })
}

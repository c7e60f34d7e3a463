import { askPart } from '../parts.ts'
import type { DateOptions, PickOptions, SheetAction } from './options.ts'

export * from './dialogs.ts'
export type { DatePrecision } from './dateColumns.ts'
export { isAnswering, questionThatSays, withdrawQuestions } from './questions.ts'
export { default as QuestionSheet } from './QuestionSheet.vue'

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

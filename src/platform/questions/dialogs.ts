import ModalDialog from './ModalDialog.vue'
import type { FieldOptions, ModalOptions } from './options.ts'
import { ask, questionThatSays } from './questions.ts'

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

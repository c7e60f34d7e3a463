/*
 * Decides whether a form may be saved: it needs lines where the layout demands them, and at least
 * one changed field.
 */
import type { SaveCheck } from './saveForm.ts'
import { noticeAt, tellAt } from '@/form/atPage.ts'
import type { Form } from '@/form/form.ts'

export const hasLines: SaveCheck = async (_draft, form) =>
  !form.lines.isDemanded || form.lines.list.length > 0 || refuse(form, '明细条数不能为空')

export const hasChanges: SaveCheck = async ({ changes }, { page }) =>
  Object.keys(changes).length > 0 || !!tellAt(page, '没有任何修改')

export function refuse({ page }: Form, title: string): false {
  void noticeAt(page, '', title)
  return false
}

import type { OpenForm } from './openForm.ts'
import type { Change } from '@/form/form.ts'
import type { FormLine } from '@/form/lines.ts'
import { toast } from '@/platform/index.ts'
import { getQRCodeRule } from '@/services/universal/trade.ts'
import { replaceSpecialChar } from '@/utils/tools/serverTexts.ts'
import { $debounce } from '@/utils/tools/timing.ts'

/** A code that is scanned or typed in one field finds the record of another. */
export function searchByCode(form: OpenForm) {
  form.onChange(change => {
    if (change.control.type !== 'queryAssignment') return
    if (change.cause === 'chosen') void search(change)
    if (change.cause === 'entered') searchTyped(change)
  })

  async function search({ line, control, cause, chain }: Change) {
    const { entity, express, g_fieldValue: code } = control
    if (!code) return
    const { assignmentField, queryField } = JSON.parse(replaceSpecialChar(express)) as { assignmentField: string; queryField: string }
    const { success, data, msg } = await getQRCodeRule({ entity, assignmentField, queryField, queryValue: code })
    if (control.g_fieldValue !== code) return
    if (success && data) {
      form.change({ field: assignmentField, line }, { g_value: data.name, g_fieldValue: data.id }, { cause: 'chosen', chain: chain + 1 })
      const isFilled = ({ key }: FormLine) => form.control({ field: assignmentField, line: key })?.g_fieldValue
      // For the next scan.
      if (line !== undefined && form.lines.list.every(isFilled)) form.lines.add()
    } else if (cause === 'chosen') toast(success ? `没有找到“${code}”` : msg)
  }

  const searchTyped = $debounce(search, 500)
}

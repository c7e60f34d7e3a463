/*
 * Finds the record for a code in a `queryAssignment` field and puts it into another field of the
 * same line. A change listener plans the search, the search asks the server, and the effect that
 * it returns fills the field.
 */
import type { OpenForm } from './openForm.ts'
import type { Effect } from '@/form/followUps.ts'
import type { Change } from '@/form/form.ts'
import type { FormLine } from '@/form/lines.ts'
import { toast } from '@/platform/index.ts'
import { getQRCodeRule } from '@/services/universal/trade.ts'
import { replaceSpecialChar } from '@/utils/tools/serverTexts.ts'

/** In milliseconds without a keystroke, after which a code counts as complete. */
const pause = 500

/** A code in one field, scanned or typed, finds the record for another. */
export function searchByCode(form: OpenForm) {
  form.onChange(change => {
    const { field, line, control, cause } = change
    if (control.type !== 'queryAssignment' || cause !== 'chosen' && cause !== 'entered') return
    // A chosen code is searched for at once, a typed one after the pause. Line and field make the
    // key, so two lines never share a search.
    form.plan(`code ${line} ${field}`, cause === 'chosen' ? 0 : pause, () => search(change))
  })

  async function search(change: Change): Promise<Effect | null> {
    const { line, control, cause } = change
    const { entity, express, g_fieldValue: code } = control
    if (!code) return undefined
    const { assignmentField, queryField } = JSON.parse(replaceSpecialChar(express)) as { assignmentField: string; queryField: string }
    const { success, data, reason, msg } = await getQRCodeRule({ entity, assignmentField, queryField, queryValue: code })
    if (cause === 'chosen' && !(success && data)) toast(success ? `没有找到“${code}”` : msg)
    // A refusal settles the question; null leaves it open, to be asked again.
    if (!success) return reason === 'refused' ? undefined : null
    if (data) return () => {
      form.change({ field: assignmentField, line }, { g_value: data.name, g_fieldValue: data.id }, { cause: 'chosen' })
      // Runs after the change above, so the line just filled counts: when the last of three gets
      // its record, a fourth is added.
      const isFilled = ({ key }: FormLine) => form.control({ field: assignmentField, line: key })?.g_fieldValue
      // An empty line waits for the next scan.
      if (line !== undefined && form.lines.list.every(isFilled)) form.lines.add()
    }
  }
}

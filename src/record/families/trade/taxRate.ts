import { watch } from 'vue'
import type { Effect, FollowUps, FormLine, OpenForm } from '../../family.ts'
import { toast } from '@/platform/index.ts'
import { getDictDataSsdb } from '@/services/universal/records.ts'

/** Types of invoices, by what the user reads, and the server's word for them. */
const invoiceTypes: Partial<Record<string, string>> = { 不开票: 'NoInvoice', 普通发票: 'OrdinaryInvoice', 增值税发票: 'VATInvoice' }

/** The type of the invoice says at which rate the lines of a document are taxed; nobody types it. */
export function followInvoiceType(form: OpenForm, followUps: FollowUps) {
  const field = 'c__shuilv'
  let rate: string | undefined
  /** After a question that did not reach the server: asks once more. */
  let again: (() => Promise<Effect>) | undefined

  function tax({ key: line }: FormLine) {
    if (rate !== undefined) form.change({ field, line }, rate, { cause: 'default' })
  }

  async function ask(invoiceType: string, isStored: boolean): Promise<Effect> {
    const { success, data, reason, msg } = await getDictDataSsdb('InvoiceType', invoiceType)
    return () => {
      again = success || reason === 'refused' ? undefined : () => ask(invoiceType, isStored)
      if (!success) return toast(msg)
      rate = data?.[0]?.dictvalue
      for (const line of form.lines.list) if (!isStored || !line.id) tax(line)
    }
  }

  form.onChange(({ line, control, cause }) => {
    const invoiceType = line === undefined && control.type === 'picklist' && invoiceTypes[String(control.g_value)]
    if (invoiceType) followUps.plan('tax rate', 0, () => ask(invoiceType, cause === 'stored'))
  })

  watch(() => [...form.lines.list], (lines, before) => {
    for (const line of lines) {
      if (before.includes(line)) continue
      const control = form.control({ field, line: line.key })
      if (control) control.g_denyEdit = true
      if (!line.id) tax(line)
    }
  })

  form.onSave(async () => {
    (await again?.())?.()
    return !again
  })
}

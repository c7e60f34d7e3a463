import { watch } from 'vue'
import type { OpenForm } from '../../form/openForm.ts'
import type { Effect } from '@/form/followUps.ts'
import type { FormLine } from '@/form/lines.ts'
import { toast } from '@/platform/index.ts'
import { getDictDataSsdb } from '@/services/universal/records.ts'

/** Types of invoices, by what the user reads, and the server's word for them. */
const invoiceTypes: Partial<Record<string, string>> = { 不开票: 'NoInvoice', 普通发票: 'OrdinaryInvoice', 增值税发票: 'VATInvoice' }

/** The type of the invoice says at which rate the lines of a document are taxed; nobody types it. */
export function followInvoiceType(form: OpenForm) {
  const field = 'c__shuilv'
  let rate: string | undefined
  /** The server has not said yet what the type of the invoice means for the lines. */
  let isOpen = false

  function tax({ key: line }: FormLine) {
    if (rate !== undefined) form.change({ field, line }, rate, { cause: 'default' })
  }

  async function ask(invoiceType: string, isStored: boolean): Promise<Effect | null> {
    const { success, data, reason, msg } = await getDictDataSsdb('InvoiceType', invoiceType)
    if (!success) toast(msg)
    return !success && reason !== 'refused' ? null : () => {
      isOpen = false
      if (!success) return
      rate = String(data?.[0]?.dictvalue ?? '') || undefined
      for (const line of form.lines.list) if (!isStored || !line.id) tax(line)
    }
  }

  form.onChange(({ line, control, cause }) => {
    const invoiceType = line === undefined && control.type === 'picklist' && invoiceTypes[String(control.g_value)]
    if (!invoiceType) return
    isOpen = true
    form.plan('tax rate', 0, () => ask(invoiceType, cause === 'stored'))
  })

  watch(() => [...form.lines.list], (lines, before) => {
    for (const line of lines) {
      if (before.includes(line)) continue
      const control = form.control({ field, line: line.key })
      if (control) control.access ??= 'locked'
      if (!line.id) tax(line)
    }
  })

  form.onSave(async () => !isOpen)
}

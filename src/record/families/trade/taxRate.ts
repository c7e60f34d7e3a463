import { watch } from 'vue'
import type { OpenForm } from '../../form/openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { isChanged } from '@/form/controls.ts'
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

  const rateOf = ({ key: line }: FormLine) => form.control({ field, line })

  function tax({ key: line }: FormLine) {
    if (rate !== undefined) form.change({ field, line }, rate, { cause: 'default' })
  }

  async function ask(invoice: FormControl, type: string): Promise<Effect | null> {
    const { success, data, reason, msg } = await getDictDataSsdb('InvoiceType', type)
    if (!success) toast(msg)
    return !success && reason !== 'refused' ? null : () => {
      isOpen = false
      if (!success) return
      rate = String(data?.[0]?.dictvalue ?? '') || undefined
      // A stored line has its rate already, as long as nobody here changes it.
      for (const line of form.lines.list) if (!line.id || [invoice, rateOf(line)].some(control => control && isChanged(control))) tax(line)
    }
  }

  form.onChange(({ line, control }) => {
    const type = line === undefined && control.type === 'picklist' && invoiceTypes[String(control.g_value)]
    if (!type) return
    isOpen = true
    form.plan('tax rate', 0, () => ask(control, type))
  })

  watch(() => [...form.lines.list], (lines, before) => {
    for (const line of lines) {
      if (before.includes(line)) continue
      const control = rateOf(line)
      if (control) control.access ??= 'locked'
      if (!line.id) tax(line)
    }
  })

  form.onSave(async () => !isOpen)
}

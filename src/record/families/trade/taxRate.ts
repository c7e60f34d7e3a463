import { watch } from 'vue'
import type { OpenForm } from '../../form/openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { causes } from '@/form/causes.ts'
import { isChanged } from '@/form/controls.ts'
import type { Effect } from '@/form/followUps.ts'
import type { FormLine } from '@/form/lines.ts'
import { toast } from '@/platform/index.ts'
import { getDictDataSsdb } from '@/services/universal/records.ts'

const invoiceTypes: Partial<Record<string, string>> = { 不开票: 'NoInvoice', 普通发票: 'OrdinaryInvoice', 增值税发票: 'VATInvoice' }

/** The type of the invoice decides on the tax rate of the lines; nobody types that. */
export function followInvoiceType(form: OpenForm) {
  const field = 'c__shuilv'
  let rate: string | undefined
  /** The server has not yet named the rate for this type of invoice. */
  let isOpen = false
  /** Rates that came with a record stay until the user, or a colleague, chooses a type of invoice. */
  let brought = new WeakSet<FormControl>()

  const rateOf = ({ key: line }: FormLine) => form.control({ field, line })

  function tax(line: FormLine) {
    const control = rateOf(line)
    if (control && !brought.has(control) && rate !== undefined) form.change({ field, line: line.key }, rate, { cause: 'default' })
  }

  async function ask(invoice: FormControl, type: string, isChosen: boolean): Promise<Effect | null> {
    const [{ success, data, reason, msg }, hasLines] = await Promise.all([getDictDataSsdb('InvoiceType', type), form.hasRead()])
    if (!hasLines) return null
    if (!success) toast(msg)
    return !success && reason !== 'refused' ? null : () => {
      isOpen = false
      if (!success) return
      if (isChosen) brought = new WeakSet()
      rate = String(data?.[0]?.dictvalue ?? '') || undefined
      // A stored line keeps its rate, unless somebody changes that or the invoice here.
      for (const line of form.lines.list) if (!line.id || [invoice, rateOf(line)].some(control => control && isChanged(control))) tax(line)
    }
  }

  form.onChange(({ field: changed, line, control, cause, chain, mapping }) => {
    if (changed === field && (mapping || causes[cause].isRecorded)) brought.add(control)
    const type = line === undefined && control.type === 'picklist' && invoiceTypes[String(control.g_value)]
    if (!type) return
    isOpen = true
    form.plan('tax rate', 0, () => ask(control, type, cause === 'adopted' || !!causes[cause].isEntered && !chain))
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

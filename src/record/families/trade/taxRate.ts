import { watch } from 'vue'
import type { FormLine, OpenForm } from '../../family.ts'
import type { FollowUps } from '../../form/followUps.ts'
import { toast } from '@/platform/index.ts'
import { getDictDataSsdb } from '@/services/universal/records.ts'

/** Types of invoices, by what the user reads, and the server's word for them. */
const invoiceTypes: Partial<Record<string, string>> = { 不开票: 'NoInvoice', 普通发票: 'OrdinaryInvoice', 增值税发票: 'VATInvoice' }

/** The type of the invoice says at which rate the lines of a document are taxed; nobody types it. */
export function followInvoiceType(form: OpenForm, followUps: FollowUps) {
  const field = 'c__shuilv'
  let rate: string | undefined

  function tax({ key: line }: FormLine) {
    if (rate !== undefined) form.change({ field, line }, rate, { cause: 'default' })
  }

  watch(() => [...form.lines.list], (lines, before) => {
    for (const line of lines) {
      if (before.includes(line)) continue
      const control = form.control({ field, line: line.key })
      if (control) control.g_denyEdit = true
      if (!line.id) tax(line)
    }
  })

  form.onChange(({ line, control, cause }) => {
    const dictCode = line === undefined && control.type === 'picklist' ? invoiceTypes[String(control.g_value)] : undefined
    if (dictCode) followUps.plan('tax rate', 0, async () => {
      const { success, data, msg } = await getDictDataSsdb('InvoiceType', dictCode)
      return () => {
        if (!success) return toast(msg)
        rate = data?.[0]?.dictvalue
        // Nothing was chosen for what is stored.
        for (const each of form.lines.list) if (cause !== 'stored' || !each.id) tax(each)
      }
    })
  })
}

import type { OpenForm } from './openForm.ts'
import type { Effect } from '@/form/followUps.ts'
import type { Form, Place } from '@/form/form.ts'
import { getProductInventory } from '@/services/universal/trade.ts'

/** For products that are kept in batches, the server names the batch that goes out next. `place` is the field that holds the product. */
export async function batchNumber(form: OpenForm, place: Place, how: Parameters<Form['change']>[2]): Promise<Effect> {
  const productId = form.control(place)?.g_fieldValue
  if (!productId) return undefined
  const { success, data } = await getProductInventory({ productId })
  const batch = { field: 'c__pihao', line: place.line }
  const { nameField = '' } = form.control(batch) ?? {}
  if (!success || !data?.success || !data.isBatchNumber) return undefined
  const value = { g_value: data.data[nameField] ?? '', g_fieldValue: data.data.id }
  return () => form.change(batch, value, how)
}

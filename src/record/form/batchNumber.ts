import type { OpenForm, Place } from '../family.ts'
import { getProductInventory } from '@/services/universal/trade.ts'

/** Products that are kept by batches leave from the one that the server names. `place` is where the product stands. */
export async function fillBatchNumber(form: OpenForm, place: Place, chain: number) {
  const productId = form.control(place)?.g_fieldValue
  if (!productId) return
  const { success, data } = await getProductInventory({ productId })
  const batch = { field: 'c__pihao', line: place.line }
  const { nameField = '' } = form.control(batch) ?? {}
  if (!success || !data?.success || !data.isBatchNumber || form.control(place)?.g_fieldValue !== productId) return
  const value = { g_value: data.data[nameField] ?? '', g_fieldValue: data.data.id }
  form.change(batch, value, { cause: 'mappedByChoice', chain: chain + 1 })
}

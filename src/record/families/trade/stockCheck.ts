/*
 * Asks the server before a save whether stock covers what the document takes, and tells the
 * shortages it finds. A setting that permits overselling ends the check early; otherwise the
 * questions go out together, and shortages are also marked on their quantity fields.
 */
import type { SaveCheck } from '../../form/saveForm.ts'
import { stockQuestions } from './stockQuestions.ts'
import type { FormControl } from '@/fields/control.ts'
import { tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { getStatelessDictDataSsdb } from '@/services/universal/records.ts'
import { inventoryAvailableNumber } from '@/services/universal/trade.ts'

/** Nothing leaves a warehouse that is not there, unless the company sells more than it has. */
export const isInStock: SaveCheck = async (_draft, form) => {
  // A line's own id counts first; without one, the document's `storedId` decides.
  const isStored = (controls: readonly FormControl[]) =>
    !!(form.lines.list.find(line => line.controls === controls)?.id ?? form.storedId)
  const questions = stockQuestions(form.entity, form.controls(), form.lines.list.map(({ controls }) => controls), isStored)
  if (questions.every(({ num }) => num <= 0)) return true
  const messages = await whileLoadingAt(form.page, '正在提交', async () => {
    const { success, data } = await getStatelessDictDataSsdb('Inventory', 'OverSelling')
    if (success && Number(data?.[0]?.dictvalue)) return []
    const replies = await Promise.all(questions.map(({ num, productId, warehouseId }) =>
      num > 0 ? inventoryAvailableNumber(num, productId, warehouseId, form.entity) : null))
    return replies.flatMap((reply, index) => {
      // Without an answer, the server checks it when it saves.
      if (!reply?.success || reply.data.isInventoryAvailable && !reply.data.info) return []
      const { quantity } = questions[index]!
      const mistake = reply.data.info || '仓库库存不足'
      if (quantity) quantity.mistake = mistake
      return `第${index + 1}条明细${mistake}`
    })
  })
  return !messages.length || !!tellAt(form.page, messages.join('\n'))
}

import type { SaveCheck } from '../../form/saveForm.ts'
import { stockQuestions } from './stockQuestions.ts'
import { toast, whileLoading } from '@/platform/index.ts'
import { getStatelessDictDataSsdb } from '@/services/universal/records.ts'
import { inventoryAvailableNumber } from '@/services/universal/trade.ts'

/** Nothing leaves a warehouse that is not there, unless the company sells more than it has. */
export const isInStock: SaveCheck = async (_draft, form) => {
  const questions = stockQuestions(form.entity, form.controls(), form.lines.list.map(({ controls }) => controls))
  if (!questions.length) return true
  const messages = await whileLoading('正在提交', async () => {
    const { success, data } = await getStatelessDictDataSsdb('Inventory', 'OverSelling')
    if (success && Number(data?.[0]?.dictvalue)) return []
    const replies = await Promise.all(questions.map(({ num, productId, warehouseId }) =>
      inventoryAvailableNumber(num, productId, warehouseId, form.entity)))
    return replies.flatMap(({ success: isAnswered, data: answer }, index) => {
      // What could not be asked is left to the server that saves.
      if (!isAnswered || answer.isInventoryAvailable && !answer.info) return []
      const { quantity } = questions[index]!
      const mistake = answer.info || '仓库库存不足'
      if (quantity) quantity.mistake = mistake
      return `第${index + 1}条明细${mistake}`
    })
  })
  toast(messages.join('\n'))
  return !messages.length
}

import { tell } from '../../../tell.ts'
import { findContainsNoComplete } from '@/services/universal/trade.ts'

export interface StatementRequest {
  date: string
  /** Id of the customer or the supplier. */
  targetId: string
  type: 'CUSTOMER' | 'SUPPLIER'
}

export function useStatements() {
  /** Whether a statement can be made; `confirmMsg` is a question that the user answers before. */
  async function VERIFY_STATEMENT({ date, targetId, type }: StatementRequest): Promise<{ confirmMsg?: string } | null> {
    const { success, data, msg } = targetId
      ? await findContainsNoComplete(date, targetId, type)
      : { success: false, data: {}, msg: '对账客户不能为空' }
    if (success) return data ?? {}
    return tell(msg)
  }

  return { VERIFY_STATEMENT }
}

/*
 * Requests an account statement and turns the reply into true or a message to the user.
 */
import { defineStore } from 'pinia'
import { tell } from '../../../tell.ts'
import type { StatementRequest } from '../../universal/home/statements.ts'
import { accountStatementGenerate } from '@/services/universal/trade.ts'

/** Stock and trade documents. */
export const useEimsDetail = defineStore('eims/detail/detail', () => {
  async function ACCOUNT_STATEMENT_GENERATE({ type, date, targetId }: StatementRequest): Promise<true | null> {
    const { success, data, msg } = await accountStatementGenerate(type, date, targetId)
    // A successful reply may still carry an info text, which is then told in place of msg.
    if (success && !data?.info) return true
    return tell(success ? data.info! : msg)
  }

  return { ACCOUNT_STATEMENT_GENERATE }
})

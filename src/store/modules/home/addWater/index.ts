import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { MoneyForm } from './moneyForm.ts'
import { onSessionReset, rememberUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tellAt } from '@/form/atPage.ts'
import type { Page } from '@/platform/index.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { rq_getZhanghu } from '@/services/home/bookkeeping.ts'
import { perPage } from '@/utils/perPage.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    uni_zhanghu: readonly ListRecord[]
  }
}

/** The forms that an open page has, one for each kind. */
export const { top: openForms, provide: provideMoneyForms } = perPage<readonly MoneyForm[]>('money forms')

/** Where the company's money is, and what is being written down about it. */
export const useAddWater = defineStore('home/addWater', () => {
  const accounts = shallowRef(storage.get('uni_zhanghu') ?? [])
  onSessionReset(() => { accounts.value = [] })

  /** Reads the accounts with their balances; after a failure the earlier ones stay. */
  async function GET_ZHANG_HU(page?: Page): Promise<true | null> {
    const isSameUser = rememberUser()
    const { success, data, msg } = await rq_getZhanghu()
    if (!isSameUser()) return null
    if (!success) return tellAt(page, msg)
    accounts.value = data.map(account => ({ ...account, id: String(account.c__yhzhId) }))
    storage.set('uni_zhanghu', accounts.value)
    return true
  }

  return { accounts, forms: openForms, GET_ZHANG_HU }
})

import { onSessionReset, rememberUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { rq_picklist } from '@/services/metadata.ts'
import type { Picklist } from '@/services/types.ts'

type Options = Picklist['values']

declare module '@/core/storage.ts' {
  /** Choices of the money-record form. */
  interface StoredValues {
    uni_sklx: Options
    uni_hkqc: Options
    uni_fkfs: Options
    uni_fklx: Options
    uni_sjsk: Options
    uni_sjfk: Options
  }
}

export type PicklistKey = 'uni_sklx' | 'uni_hkqc' | 'uni_fkfs' | 'uni_fklx' | 'uni_sjsk' | 'uni_sjfk'

interface MoneyField {
  module: string
  field: string
  storage: PicklistKey
}

/** Keeps the choices of a money field on the phone; after a failure the earlier ones stay. */
export async function MONEY_FIELD_LIST({ module, field, storage: key }: MoneyField): Promise<Options> {
  const isSameUser = rememberUser()
  const { success, data } = await rq_picklist(module, field)
  if (success && isSameUser()) storage.set(key, data?.[0]?.values ?? [])
  return storage.get(key) ?? []
}

export const SKLX_METHOD = () =>
  MONEY_FIELD_LIST({ module: 'ReturnMoneyRecord', field: 'c__shoukuanleixing', storage: 'uni_sklx' })
export const HK_TYPE = () =>
  MONEY_FIELD_LIST({ module: 'ReturnMoneyRecord', field: 'returnMoneyPhase', storage: 'uni_hkqc' })
export const PAYMENT_METHOD = () =>
  MONEY_FIELD_LIST({ module: 'ReturnMoneyRecord', field: 'paymentMethod', storage: 'uni_fkfs' })
export const COLLECTION_TYPE = () =>
  MONEY_FIELD_LIST({ module: 'e__fkjl', field: 'c__zhichuleixing', storage: 'uni_fklx' })

/** Everything that the money-record form offers. */
export const cacheMoneyFields = () => Promise.all([
  SKLX_METHOD(), HK_TYPE(), PAYMENT_METHOD(), COLLECTION_TYPE(),
  MONEY_FIELD_LIST({ module: 'ReturnMoneyRecord', field: 'c__shijishoukuan', storage: 'uni_sjsk' }),
  MONEY_FIELD_LIST({ module: 'e__fkjl', field: 'c__shijifukuan', storage: 'uni_sjfk' }),
])

/** What the phone keeps of a company's money; the pages that do may never have been opened since the client started. */
const kept = [
  'uni_sklx', 'uni_hkqc', 'uni_fkfs', 'uni_fklx', 'uni_sjsk', 'uni_sjfk', 'uni_zhanghu', 'totalCount',
] as const
onSessionReset(() => kept.forEach(storage.remove))

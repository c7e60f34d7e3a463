import { nextTick, watch, watchEffect } from 'vue'
import { useAddWater } from './index.ts'
import type { MoneyKind } from './kinds.ts'
import { tell } from '@/core/tell.ts'
import type { Form } from '@/form/form.ts'
import { whileLoading } from '@/platform/index.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { amountIn, amountText } from '@/utils/tools/numbers.ts'
import { $symbol } from '@/utils/tools/texts.ts'

interface AccountWays {
  form: Form
  kind: MoneyKind
  isNew: boolean
  accounts(): readonly ListRecord[]
  /** The ids of what belongs to the user, the account among them; undefined until the server has answered. */
  owned(): readonly string[] | undefined
  wasChosen(field: string): boolean
}

/** They could not be read so far, or there are none. */
async function findAccounts(): Promise<true | null> {
  const store = useAddWater()
  if (!await whileLoading('加载中', () => store.GET_ZHANG_HU())) return null
  await nextTick()
  return store.accounts.length ? true : tell('没有可选择的账户')
}

/** The account fields offer what there is, with what is in it, whenever the accounts are read. */
export function followAccounts({ form, kind, isNew, accounts, owned, wasChosen }: AccountWays) {
  const names = Object.keys(kind.accounts)
  const holds = (field: string) => form.control({ field })?.g_fieldValue ?? ''

  function show(field: string, amount: number) {
    const control = form.control({ field })
    if (control) control.g_value = control.g_fieldValue = amountText(amount)
  }

  watchEffect(() => {
    const options = accounts().map(account => ({ value: account.id, lable: String(account.c__zhanghumingcheng ?? '') }))
    for (const field of names) {
      const control = form.control({ field })
      if (!control) return
      control.g_pickListOptions = options
      control.findOptions = findAccounts
      // Where there are accounts, money does not lose its own.
      control.req = options.length > 0 && (isNew || !!control.sentBefore)
      const account = accounts().find(({ id }) => id === control.g_fieldValue)
      const balance = amountIn(account?.c__zhanghuyue)
      if (account) control.g_value = `${account.c__zhanghumingcheng}${kind.balance ? '' : `　${$symbol(balance)}`}`
      show('balance', balance)
      show('difference', holds(kind.amount) ? Number(holds(kind.amount)) - balance : 0)
    }
  })

  /**
   * What the user left open gets their own account, or else the first one. A transfer never starts with one account on both
   * sides, and stands as its user saw it first: they may be about to swap the accounts.
   */
  function start() {
    const ids = accounts().map(({ id }) => id)
    const own = ids.findLast(id => owned()?.includes(id))
    const [from = '', into = ''] = names
    const put = (field: string, others: string, ...wanted: (string | undefined)[]) => {
      const id = wanted.find(each => each && each !== holds(others))
      if (id && !wasChosen(field)) form.change({ field }, { g_fieldValue: id }, { cause: 'default' })
    }
    if (!into) return put(from, '', own, holds(from), ...ids)
    if (!owned()) return
    const shown = (field: string) => ids.find(id => id === holds(field))
    put(from, into, shown(from), own, ids[1], ids[0])
    put(into, from, shown(into), ...ids)
  }

  watch([accounts, owned, () => form.sections], () => isNew && start())
}

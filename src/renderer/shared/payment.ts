import { ref } from 'vue'
import { isFilledIn, payButtonIn } from './items.ts'
import type { HeldForm } from './openSharedForm.ts'
import { askAt, noticeAt, tellAt } from '@/form/atPage.ts'
import { messengerApp } from '@/platform/index.ts'
import { req_GetEntityData, req_SubmitPay, req_SubmitUpdate } from '@/services/shareForm.ts'
import { amountIn } from '@/utils/tools/numbers.ts'
import { $symbol } from '@/utils/tools/texts.ts'

/** The money that a shared form asks for. */
export function payment({ page, address, author, use, items, recordId, record, layout, renew }: HeldForm) {
  const isPaid = ref(false)

  const payButton = () => payButtonIn(items.value)

  const stored = (name = '') => record.value?.entityMessage.find(({ fieldName }) => fieldName === name)?.fieldValue

  function wasPaid(): boolean {
    const { __updateModel__: field, __updateValue__: value } = payButton() ?? {}
    return !!value && stored(field) === value
  }

  /** What is to be paid; nothing where that was done, or where there is no such button. */
  function amountDue(): string | undefined {
    const button = payButton()
    if (!button || wasPaid()) return undefined
    const amount = stored(button.__vModel__) || button.__field__
    return amountIn(amount) === 0 ? undefined : amount
  }

  /** Reads anew what is to be paid. Null when it is not what the reader saw, or could not be read: they were told. */
  async function amountNow(seen?: string): Promise<string | undefined | null> {
    if (!payButton() || !recordId.value || isPaid.value || !seen && wasPaid()) return seen
    const { success, data, reason, msg } = await req_GetEntityData(address.entity, recordId.value, author)
    if (reason === 'refused' && isFilledIn(use)) return seen
    if (!success) return tellAt(page, msg)
    record.value = data
    const due = amountDue()
    if (amountIn(due) === amountIn(seen)) return due
    renew(data)
    const change = seen ? `已由 ¥${$symbol(seen)} 变为` : '为'
    await noticeAt(page, due ? `应付金额${change} ¥${$symbol(due)}，请核对后支付` : wasPaid() ? '已经支付，无需再次支付' : '现在无需支付')
    return due || !isFilledIn(use) ? null : undefined
  }

  /** Nobody is asked for money on another page. False when the reader has closed this one. */
  const untilThere = () => askAt(page, async () => true, '还没有支付')

  async function payFor({ moneyTotal, body }: { moneyTotal: string; body: string }): Promise<boolean> {
    const app = messengerApp()
    if (!app) return !!tellAt(page, '请在微信中打开后支付')
    const order = await req_SubmitPay({ moneyTotal, body })
    if (!order.success) return !!tellAt(page, order.msg)
    if (!await untilThere()) return false
    return await app.pay(order.data) || !!tellAt(page, '支付没有完成')
  }

  /** The record is stored before its payment, so that no money lacks its record. A second try neither stores nor pays again. */
  async function pay(moneyTotal: string): Promise<boolean> {
    isPaid.value ||= await payFor({ moneyTotal, body: `${layout.value.entityName ?? ''}支付` })
    if (!isPaid.value) return false
    const { __updateModel__: field, __updateValue__: value } = payButton()!
    if (!field) return true
    const { success, reason } = await req_SubmitUpdate({ data: { [field]: value }, entity: address.entity, record_id: recordId.value, ...author })
    // Some readers may not mark the record as paid. The server does so, too, when it hears of the money.
    return success || reason === 'refused' || !!tellAt(page, '已支付，请点击“完成”')
  }

  return { isPaid, payButton, wasPaid, amountDue, amountNow, untilThere, payFor, pay }
}

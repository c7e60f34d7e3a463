import { Refusal } from '../call.ts'
import { entityNamed } from '../entities/index.ts'
import type { OuterForm } from '../organisation/outerForms.ts'
import { state } from '../state.ts'
import { entries, isOver, type Visitor } from './outerShares.ts'
import { tableOf } from './records.ts'

interface Payable { recordId: string; amount: number }
interface Order extends Payable { isPaid: boolean }

const orders = state(() => new Map<string, Order>())

/** The element of a form with which people pay. */
export const payButton = ({ elements }: OuterForm) => elements.find(element => 'pay' in element)

/** What this visitor may pay for: records that were shared for that, and what they entered themselves. */
export function payableBy({ shares, user }: Visitor, openId: string): Payable[] {
  const shared = shares.filter(share => share.form.formtype === 'pay' && !isOver(share)).map(({ form, entityId }) => ({ form, recordId: entityId }))
  const own = entries().filter(entry => entry.openId === openId)
  return [...shared, ...own].flatMap(({ form, recordId }) => {
    const button = payButton(form)
    const record = tableOf(user.oid, entityNamed(form.entity)).get(recordId)
    const isOpen = button && record && record[button.notes] !== button.value
    return isOpen ? [{ recordId, amount: Number(record[button.pay]) }] : []
  })
}

export function placeOrder(payable: Payable): string {
  const id = `WX${Date.now()}${orders().size}`
  orders().set(id, { ...payable, isPaid: false })
  return id
}

/** The messenger reports that the money is there. */
export function settleOrder(id: string) {
  const order = orders().get(id)
  if (!order) throw new Refusal('支付订单不存在')
  order.isPaid = true
}

export const isPaid = (recordId: string) => [...orders().values()].some(order => order.recordId === recordId && order.isPaid)

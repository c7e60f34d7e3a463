import { demand, Refusal } from '../call.ts'
import { entityNamed, inCompany } from '../entities/index.ts'
import { type OuterForm, outerForms } from '../organisation/outerForms.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'
import { asMoney } from './figures.ts'
import { entries, isOver, type Visitor } from './outerShares.ts'
import { tableOf } from './records.ts'
import { updateRecord } from './writing.ts'

interface Payable { form: OuterForm; recordId: string; amount: number }
interface Order extends Payable { user: User; isPaid: boolean }

const orders = state(() => new Map<string, Order>())

/** The element of a form with which people pay. */
export const payButton = ({ elements }: OuterForm) => elements.find(element => 'pay' in element)

/** What is to be paid for a record of a form that asks for money, if anything is left. */
function dueFor(oid: string, form: OuterForm, recordId: string): Payable[] {
  const button = payButton(form)
  const record = button && tableOf(oid, entityNamed(form.entity)).get(recordId)
  const isOpen = record && record[button.notes] !== button.value && !isPaid(recordId)
  return isOpen ? [{ form, recordId, amount: Number(record[button.pay] || button.fee) }] : []
}

/** The same for somebody who has an account: what they entered. */
export const payableByColleague = ({ oid, userId }: User): Payable[] => outerForms.filter(payButton).flatMap(form =>
  [...tableOf(oid, entityNamed(form.entity)).entries()]
    .flatMap(([id, record]) => record.createdBy === userId ? dueFor(oid, form, id) : []))

/** What this visitor may pay for: records that were shared for that, and what they entered themselves. */
export function payableBy({ shares, user }: Visitor, openId: string): Payable[] {
  const shared = shares.filter(share => share.form.formtype === 'pay' && !isOver(share)).map(({ form, entityId }) => ({ form, recordId: entityId }))
  const own = entries().filter(entry => entry.openId === openId)
  return [...shared, ...own].flatMap(({ form, recordId }) => dueFor(user.oid, form, recordId))
}

/** An order for one of these, whose amount the payer names. */
export function placeOrder(user: User, payable: Payable[], body: Record<string, unknown>) {
  const amount = Number(demand(body, 'moneyTotal'))
  const ordered = payable.find(each => each.amount === amount)
  if (!ordered) throw new Refusal('支付金额不正确')
  const id = `WX${Date.now()}${orders().size}`
  orders().set(id, { ...ordered, user, isPaid: false })
  return { orderId: id, moneyTotal: asMoney(amount), body: demand(body, 'body') }
}

/** The messenger reports that the money is there: the record says so, whatever becomes of the payer's phone. */
export function settleOrder(id: string) {
  const order = orders().get(id)
  if (!order) throw new Refusal('支付订单不存在')
  order.isPaid = true
  const { user, form, recordId } = order
  const { notes, value } = payButton(form)!
  inCompany(user.oid, () => updateRecord(user, entityNamed(form.entity), recordId, { [notes]: value }))
}

export const isPaid = (recordId: string) => [...orders().values()].some(order => order.recordId === recordId && order.isPaid)

import { Refusal } from '../call.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'
import { asQuantity } from './figures.ts'
import type { Entity } from './model.ts'
import { isVoid } from './movements.ts'
import { linesOf, nameOf, tableOf } from './records.ts'
import type { Values } from './values.ts'
import { updateRecord } from './writing.ts'

type Line = ReturnType<typeof linesOf>[number]

/** What orders were before their goods moved; those that had from the start were waiting for it. */
const statesBefore = state(() => new Map<string, string>())
const waiting = '2'

const productOf = ({ entity, values }: Pick<Line, 'entity' | 'values'>) =>
  values[[...entity.fields.values()].find(({ to }) => to === 'Product')!.name] ?? ''
const rateOf = ({ c__danweihuansuanlv }: Values) => Number(c__danweihuansuanlv || 1)
const unitsOf = (line: Values) => asQuantity(Number(line.c__shuliang || 0) * rateOf(line))

const ordersOf = (document: Entity) => entityNamed(document.fields.get(document.settles!.order)!.to!)

/** How much of each product of an order has not moved yet, in the product's own units. */
function openUnits(oid: string, document: Entity, orderId: string): Map<string, number> {
  const open = new Map<string, number>()
  const count = (line: Line, sign: 1 | -1) =>
    open.set(productOf(line), asQuantity((open.get(productOf(line)) ?? 0) + sign * unitsOf(line.values)))
  for (const line of linesOf(oid, ordersOf(document), orderId)) count(line, 1)
  const documents = [...tableOf(oid, document).values()]
    .filter(other => other[document.settles!.order] === orderId && !isVoid(other))
  for (const line of documents.flatMap(other => linesOf(oid, document, other[document.id]!))) count(line, -1)
  return open
}

/** The lines of an order as far as they are open, for a document that settles it. */
export function openLines(oid: string, document: Entity, orderId: string): Line[] {
  const open = openUnits(oid, document, orderId)
  return linesOf(oid, ordersOf(document), orderId).flatMap(line => {
    const left = open.get(productOf(line))!
    const units = Math.min(left, unitsOf(line.values))
    open.set(productOf(line), asQuantity(left - units))
    return units > 0 ? [{ ...line, values: { ...line.values, c__shuliang: String(asQuantity(units / rateOf(line.values))) } }] : []
  })
}

/** Refuses to deliver or receive more of an order than is open. */
export function demandOpen(oid: string, document: Entity, given: Values, lines: readonly Values[]) {
  const orderId = document.settles && given[document.settles.order]
  if (!orderId) return
  const open = openUnits(oid, document, orderId)
  const entity = entityNamed(document.lines!.entity)
  for (const values of lines) {
    const product = productOf({ entity, values })
    const left = open.get(product)
    // What was not ordered may come with it.
    if (left === undefined) continue
    if (unitsOf(values) > left) {
      throw new Refusal(`${ordersOf(document).label}中的${nameOf(oid, entityNamed('Product'), product)}只剩${Math.max(left, 0)}未处理`)
    }
    open.set(product, asQuantity(left - unitsOf(values)))
  }
}

/** An order whose goods have all moved says so. */
export function settleOrder(user: User, document: Entity, orderId = '') {
  if (!document.settles || !orderId || [...openUnits(user.oid, document, orderId).values()].some(left => left > 0)) return
  const { state: field, done } = document.settles
  const before = tableOf(user.oid, ordersOf(document)).get(orderId)![field]!
  if (done.includes(before)) return
  statesBefore().set(orderId, before)
  updateRecord(user, ordersOf(document), orderId, { [field]: done[0]! })
}

/** After its document became void, the order is what it was before. */
export function reopenOrder(user: User, document: Entity, record: Values) {
  if (!document.settles) return
  const { order, state: field, done } = document.settles
  const orderId = record[order] ?? ''
  const before = tableOf(user.oid, ordersOf(document)).get(orderId)?.[field] ?? ''
  if (done.includes(before)) updateRecord(user, ordersOf(document), orderId, { [field]: statesBefore().get(orderId) ?? waiting })
}

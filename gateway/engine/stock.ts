import { Refusal } from '../call.ts'
import { entityNamed } from '../entities/index.ts'
import { asQuantity } from './figures.ts'
import { linesOf, nameOf, recordOf, tableOf } from './records.ts'
import type { Entity } from './model.ts'
import type { Values } from './values.ts'

const [free, gone] = ['1', '2']

/** The serial numbers of a product, or all of them. */
export const serialsOf = (oid: string, productId?: string) =>
  [...tableOf(oid, entityNamed('e__xlh')).values()].filter(({ c__chanpin }) => !productId || c__chanpin === productId)

export const isInStock = ({ c__zhuangtai }: Values) => c__zhuangtai === free

/** The names in the serial numbers that a line holds as JSON text. */
export const serialNames = (serialData = '') =>
  (JSON.parse(serialData || '[]') as { serialName: string }[]).map(({ serialName }) => serialName)

/** The names that are no serial numbers of the product, or have left the house with another line. */
export function missingSerials(oid: string, productId: string, names: string[], own: string[] = []): string[] {
  const there = new Set(serialsOf(oid, productId).filter(isInStock).map(({ c__xuliehao }) => c__xuliehao))
  return names.filter(name => !there.has(name) && !own.includes(name))
}

/** Lines of stock-outs hold the numbers of what leaves. */
export const countsSerials = ({ fields }: Entity) => fields.has('serialData')

/** The numbers of a document's only line come with its layout, in place of the line. */
export function numbersInLayout(oid: string, document: Entity, id: string): string {
  const [line, ...others] = linesOf(oid, document, id)
  return line && !others.length && line.values.serialData || ''
}

/** Refuses a line of a stock-out whose serial numbers cannot leave the house, or are not as many as it says. */
export function checkSerials(oid: string, { c__chanpin, c__shuliang, serialData }: Values, stored?: Values) {
  const names = serialNames(serialData)
  const [missing] = missingSerials(oid, c__chanpin!, names, serialNames(stored?.serialData))
  if (missing) throw new Refusal(`序列号 ${missing} 不存在或已出库`)
  if (names.length && names.length !== Number(c__shuliang)) throw new Refusal('数量与序列号个数不符')
}

/** Refuses a document in whose lines a serial number of a product stands twice. */
export function checkSerialsOnce(lines: readonly Values[]) {
  const seen = new Set<string>()
  for (const { c__chanpin, serialData } of lines) {
    for (const name of serialNames(serialData)) {
      if (seen.has(`${c__chanpin} ${name}`)) throw new Refusal(`序列号 ${name} 在明细中重复`)
      seen.add(`${c__chanpin} ${name}`)
    }
  }
}

export const inStock = (oid: string, product: string) => Number(recordOf(oid, entityNamed('Product'), product).c__kucun || 0)

/** Refuses that more of a product leaves than there is. What lines took before they change is theirs already. */
export function demandProducts(oid: string, lines: readonly { before?: Values; after: Values }[]) {
  const taken = new Map<string, number>()
  const take = ({ c__chanpin = '', c__shuliang }: Values, direction: 1 | -1) =>
    taken.set(c__chanpin, asQuantity((taken.get(c__chanpin) ?? 0) + direction * Number(c__shuliang || 0)))
  for (const { before, after } of lines) {
    if (before) take(before, -1)
    take(after, 1)
  }
  const [short] = [...taken].find(([product, number]) => number > 0 && number > inStock(oid, product)) ?? []
  if (short) throw new Refusal(`库存不足，${nameOf(oid, entityNamed('Product'), short)}只剩${inStock(oid, short)}`)
}

/** Products and serial numbers leave the house with the lines of stock-outs, and come back with those that are taken off. */
export function moveStock(oid: string, entity: Entity, before: Values, after: Values) {
  if (!countsSerials(entity)) return
  const move = ({ c__chanpin, c__shuliang, serialData }: Values, direction: 1 | -1) => {
    const product = tableOf(oid, entityNamed('Product')).get(c__chanpin ?? '')
    if (!product) return
    product.c__kucun = String(asQuantity(Number(product.c__kucun || 0) + direction * Number(c__shuliang || 0)))
    const names = serialNames(serialData)
    for (const serial of names.length ? serialsOf(oid, c__chanpin) : []) {
      if (names.includes(serial.c__xuliehao!)) serial.c__zhuangtai = direction > 0 ? free! : gone!
    }
  }
  move(before, 1)
  move(after, -1)
}

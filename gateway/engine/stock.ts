import { Refusal } from '../call.ts'
import { entityNamed } from '../entities/index.ts'
import { linesOf, tableOf } from './records.ts'
import type { Entity } from './model.ts'
import type { Values } from './values.ts'

const [inStock, gone] = ['1', '2']

/** The serial numbers of a product, or all of them. */
export const serialsOf = (oid: string, productId?: string) =>
  [...tableOf(oid, entityNamed('e__xlh')).values()].filter(({ c__chanpin }) => !productId || c__chanpin === productId)

export const isInStock = ({ c__zhuangtai }: Values) => c__zhuangtai === inStock

/** The names in the serial numbers that a line holds as JSON text. */
export const serialNames = (serialData = '') =>
  (JSON.parse(serialData || '[]') as { serialName: string }[]).map(({ serialName }) => serialName)

/** The names that are no serial numbers of the product, or have left the house with another line. */
export function missingSerials(oid: string, productId: string, names: string[], own: string[] = []): string[] {
  const free = new Set(serialsOf(oid, productId).filter(isInStock).map(({ c__xuliehao }) => c__xuliehao))
  return names.filter(name => !free.has(name) && !own.includes(name))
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

/** Products and serial numbers leave the house with the lines of stock-outs, and come back with those that are taken off. */
export function moveStock(oid: string, entity: Entity, before: Values, after: Values) {
  if (!countsSerials(entity)) return
  const move = ({ c__chanpin, c__shuliang, serialData }: Values, direction: 1 | -1) => {
    const product = tableOf(oid, entityNamed('Product')).get(c__chanpin ?? '')
    if (!product) return
    product.c__kucun = String(Number(product.c__kucun || 0) + direction * Number(c__shuliang || 0))
    const names = serialNames(serialData)
    for (const serial of names.length ? serialsOf(oid, c__chanpin) : []) {
      if (names.includes(serial.c__xuliehao!)) serial.c__zhuangtai = direction > 0 ? inStock! : gone!
    }
  }
  move(before, 1)
  move(after, -1)
}

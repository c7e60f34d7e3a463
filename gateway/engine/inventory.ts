import { Refusal } from '../call.ts'
import { entities, entityNamed, masterOf } from '../entities/index.ts'
import type { Entity } from './model.ts'
import { addUpStock, canBeVoid, isVoid, type Movement, movementsOf } from './movements.ts'
import { forgetComputed, linesOf, nameOf, recordOf, tableOf } from './records.ts'
import type { Found } from './rights.ts'
import { inStock } from './stock.ts'
import type { Values } from './values.ts'

/** What a warehouse holds of a product, in the product's own units. Some companies count what they have as a whole. */
export function stockOf(oid: string, product: string, warehouse: string): number {
  const stock = entities().get('e__kc')
  if (!stock) return inStock(oid, product)
  return Number([...tableOf(oid, stock).values()]
    .find(({ c__chanpin, c__cangku }) => c__chanpin === product && c__cangku === warehouse)?.c__shuliang ?? 0)
}

/** The stock follows from the documents: it is counted anew when it is next asked for. */
export function forgetStock(oid: string) {
  const stock = entities().get('e__kc')
  if (stock) forgetComputed(oid, stock)
}

/** Why goods cannot move like this, in words: more of them would leave a warehouse than it holds. */
export function shortageOf(oid: string, movements: readonly Movement[]): string | undefined {
  const short = [...addUpStock(movements).values()].find(({ product, warehouse, number }) =>
    number < 0 && stockOf(oid, product, warehouse) + number < 0)
  if (!short) return undefined
  const { product, warehouse } = short
  const { c__jibendanwei = '' } = recordOf(oid, entityNamed('Product'), product)
  const name = (entity: string, id: string) => nameOf(oid, entityNamed(entity), id)
  return `${name('e__ck', warehouse)}只有${stockOf(oid, product, warehouse)}${name('e__jldw', c__jibendanwei)}${name('Product', product)}`
}

export function demandStock(oid: string, movements: readonly Movement[]) {
  const moved = [...addUpStock(movements).values()]
  if (moved.length && moved.every(({ number }) => !number)) throw new Refusal('调出仓库和调入仓库不能相同')
  const shortage = shortageOf(oid, movements)
  if (shortage) throw new Refusal(shortage)
}

/** What a document with its lines did to the stock. */
export const movementsOfDocument = (oid: string, { entity, record }: Found): Movement[] => [
  ...movementsOf(entity, record),
  ...linesOf(oid, entity, record[entity.id]!).flatMap(line => movementsOf(line.entity, line.values)),
]

/** Tells the records that totals count: void documents and their lines are in none. */
export function countedIn(oid: string, entity: Entity): (record: Values) => boolean {
  if (canBeVoid(entity)) return record => !isVoid(record)
  const master = masterOf(entity)
  if (!master || !canBeVoid(master)) return () => true
  const documents = tableOf(oid, master)
  return line => !isVoid(documents.get(line[master.lines!.reference]!) ?? {})
}

/** Documents that moved goods stay as they are until they are made void. */
export function demandUnmoved(entity: Entity) {
  const moves = entity.moves ?? (entity.lines && entityNamed(entity.lines.entity).moves)
  if (moves) throw new Refusal(`${entity.label}已记入库存，不能修改或删除，请作废后重新录入`)
}

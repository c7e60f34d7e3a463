import { asQuantity } from './figures.ts'
import type { Entity } from './model.ts'
import type { Values } from './values.ts'

/** Goods in the product's own units; a negative number leaves the warehouse. */
export interface Movement {
  product: string
  warehouse: string
  number: number
}

/** The states of stock documents and statements. */
export const documentStates = { open: '1', done: '2', void: '3' }

/** Documents of the older inventory; most of them are confirmed, and made void in place of being deleted. */
export const isTradeDocument = ({ setting }: Entity) => setting?.inventoryVersions === 'V1'
export const canBeVoid = (entity: Entity) => isTradeDocument(entity) && entity.fields.has('c__zhuangtai')

/** Orders of customers and to suppliers say so in a state of their own. */
export const isCancelled = ({ c__dingdanzhuangtai, c__shouhuozhuangtai }: Values) => c__dingdanzhuangtai === '5' || c__shouhuozhuangtai === '4'

export const isVoid = ({ c__zhuangtai }: Values) => c__zhuangtai === documentStates.void

export const movementsOf = ({ moves = [] }: Entity, record: Values): Movement[] =>
  moves.map(({ product, warehouse, number, rate = '', out }) => ({
    product: record[product] ?? '',
    warehouse: record[warehouse] ?? '',
    number: Number(record[number] || 0) * Number(record[rate] || 1) * (out ? -1 : 1),
  }))

/** What is in each warehouse after all of these, by product. */
export function addUpStock(movements: readonly Movement[]): Map<string, Movement> {
  const stock = new Map<string, Movement>()
  for (const movement of movements) {
    const key = placeOf(movement)
    stock.set(key, { ...movement, number: asQuantity((stock.get(key)?.number ?? 0) + movement.number) })
  }
  return stock
}

export const placeOf = ({ product, warehouse }: Pick<Movement, 'product' | 'warehouse'>) => `${product} ${warehouse}`

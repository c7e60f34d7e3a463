import { deliveries } from './deliveries.ts'
import { goodsOfShop } from './goods.ts'
import { orders } from './orders.ts'
import { purchases } from './purchases.ts'
import { stockTable } from './stockTable.ts'
import { warehouse } from './warehouse.ts'

/** A shop with an older version of the inventory: its stock documents are trade documents. */
export const teaShop = [...orders, ...deliveries, ...purchases, ...warehouse, ...goodsOfShop, stockTable]

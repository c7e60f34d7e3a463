import { deliveries } from './deliveries.ts'
import { goodsOfShop } from './goods.ts'
import { money } from './money.ts'
import { orders } from './orders.ts'
import { partners } from './partners.ts'
import { purchases } from './purchases.ts'
import { receipts } from './receipts.ts'
import { stockTable } from './stockTable.ts'
import { warehouse } from './warehouse.ts'

/** A shop with an older version of the inventory: its stock documents are trade documents. */
export const teaShop = [...partners, ...orders, ...deliveries, ...receipts, ...money, ...purchases, ...warehouse, ...goodsOfShop, stockTable]

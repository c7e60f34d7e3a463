/*
 * Works out the stock list from the documents each time its records are asked for. Rows of
 * deliveries, receipts and warehouse documents become movements, these are added up, and each sum
 * that is not zero becomes one row.
 */
import { decimal, define, reference } from '../../engine/model.ts'
import { addUpStock, isVoid, movementsOf } from '../../engine/movements.ts'
import { deliveries } from './deliveries.ts'
import { productWith } from './goods.ts'
import { receipts } from './receipts.ts'
import { warehouse } from './warehouse.ts'

/**
 * Headers and their lines must both be in here, because the search for a line's master looks
 * through this same list.
 */
const documents = [...deliveries, ...receipts, ...warehouse]

/** What lies in the warehouses: all that documents brought in, less what they took out. */
export const stockTable = define({
  name: 'e__kc',
  label: '库存',
  code: '250',
  id: 'c__kcId',
  nameField: 'c__chanpin',
  virtual: true,
  form: {
    库存: [
      reference('c__chanpin', '产品', 'Product'),
      reference('c__cangku', '仓库', 'e__ck'),
      decimal('c__shuliang', '库存数量'),
      reference('c__jibendanwei', '单位', 'e__jldw'),
    ],
  },
  columns: 'c__chanpin c__cangku c__shuliang c__jibendanwei',
  filters: 'c__chanpin c__cangku c__shuliang',
  search: 'c__chanpin c__cangku',
  totals: 'c__shuliang',
  records(make) {
    const movements = documents.flatMap(entity => {
      const master = documents.find(({ lines }) => lines?.entity === entity.name)
      // Voiding is also read from the master, so the lines of a void receipt drop out although
      // they are not void themselves.
      const ofVoid = new Set(master && make.rows(master.name).filter(isVoid).map(({ [master.id]: id }) => id))
      return make.rows(entity.name)
        .filter(record => !isVoid(record) && !(master && ofVoid.has(record[master.lines!.reference])))
        .flatMap(record => movementsOf(entity, record))
    })
    // Ten in and ten out leave no row, but a negative sum stays visible.
    return [...addUpStock(movements).values()].filter(({ number }) => number).map(({ product, warehouse, number }) => ({
      c__chanpin: product,
      c__cangku: warehouse,
      c__shuliang: String(number),
      c__jibendanwei: productWith(make, product).c__jibendanwei!,
    }))
  },
})

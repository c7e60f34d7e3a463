import { demand, type Endpoints, type UserCall } from '../call.ts'
import { nameOf, tableOf } from '../engine/records.ts'
import { fieldFinder, openEntity, visibleRecord, visibleRecords } from '../engine/rights.ts'
import { isInStock, missingSerials, serialNames, serialsOf } from '../engine/stock.ts'
import { entityNamed } from '../entities/index.ts'
import { keptBy } from '../entities/stock.ts'

/** What lines of stock documents ask: serial numbers, batches, and records that belong to a scanned code. */
export const stock: Endpoints = {
  'GET /gw/serial/getIsSerial': call => ({ isSerial: productOf(call).c__guanlifangshi === keptBy.serial }),

  /** `page` is the position of the first one. */
  'GET /gw/serial/getSerialDataByProductId': call => {
    const { query, user } = call
    const [from, count] = [Number(query.page || 0), Number(query.pageSize || 20)]
    const found = serialsOf(user.oid, productOf(call).productId)
      .filter(serial => isInStock(serial) && serial.c__xuliehao!.includes(query.serialName ?? ''))
    return {
      serialData: found.slice(from, from + count).map(({ c__xlhId, c__xuliehao }) =>
        ({ serialId: c__xlhId, serialName: c__xuliehao })),
    }
  },

  /** Answers the missing ones as a list without quotes. */
  'POST /gw/serial/getCheckOutSerial': ({ body, user }) => {
    const names = serialNames(demand(body, 'serialList'))
    const missing = missingSerials(user.oid, demand(body, 'productId'), names)
    return missing.length ? { error: `[${missing.join(', ')}]` } : {}
  },

  /** The oldest batch of a product leaves first. */
  'GET /gw/product/findKCMX': call => {
    const { productId, c__guanlifangshi } = productOf(call)
    const batches = [...tableOf(call.user.oid, entityNamed('e__kcmx')).values()]
    const batch = batches.findLast(({ c__chanpin }) => c__chanpin === productId)
    return {
      success: Boolean(batch),
      isBatchNumber: c__guanlifangshi === keptBy.batch,
      data: batch ? { id: batch.c__kcmxId, c__pihao: batch.c__pihao } : {},
    }
  },

  /** The record whose `queryField` holds a code that was scanned or typed, for the reference `assignmentField`. */
  'GET /gw/query/assignment': ({ query, user }) => {
    const field = fieldFinder(user, openEntity(user, demand(query, 'entity')))(demand(query, 'assignmentField'))
    const target = openEntity(user, field.to!)
    const { name } = fieldFinder(user, target)(demand(query, 'queryField'))
    const found = visibleRecords(user, target).find(record => record[name] === demand(query, 'queryValue'))
    return found ? { id: found[target.id], name: nameOf(user.oid, target, found[target.id]!) } : null
  },
}

const productOf = ({ query, user }: UserCall) => visibleRecord(user, openEntity(user, 'Product'), demand(query, 'productId'))

import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { approvalOf, end } from '../engine/approval.ts'
import { movementsOfDocument, shortageOf, stockOf } from '../engine/inventory.ts'
import { canBeVoid, documentStates, isVoid, type Movement } from '../engine/movements.ts'
import { reopenOrder } from '../engine/orders.ts'
import { demandRight, openEntity, visibleRecord } from '../engine/rights.ts'
import { updateRecord } from '../engine/writing.ts'
import type { User } from '../organisation/people.ts'

/** Tax rates by the kind of the invoice, and whether more may be sold than there is. */
const dictionary: Record<string, Record<string, string>> = {
  InvoiceType: { NoInvoice: '0', OrdinaryInvoice: '3', VATInvoice: '13' },
  Inventory: { OverSelling: '0' },
}

/** What stock documents and statements ask, and how they are confirmed or made void. */
export const inventory: Endpoints = {
  'GET /gw/ssdb/GetDictDataSsdb': ({ query }) => {
    const dictvalue = dictionary[demand(query, 'dictTypeCode')]?.[demand(query, 'dictCode')]
    return dictvalue ? [{ dictvalue }] : []
  },

  'GET /gw/inventory/inventoryAvailableNumber': ({ query, user }) => {
    openEntity(user, demand(query, 'entity'))
    const [product, warehouse] = [demand(query, 'productId'), demand(query, 'warehouseId')]
    return { isInventoryAvailable: stockOf(user.oid, product, warehouse) >= Number(demand(query, 'num')) }
  },

  /** Confirms a document, or makes it void: what it did to the stock is taken back. */
  'POST /gw/inventory/changeTableGenerate': ({ body, user }) => {
    const change = demand(body, 'entity')
    if (change === 'MODFIYSTATUS') return changeState(user, body, documentStates.done)
    if (change !== 'TOVOID') throw new Refusal(`不支持的操作 ${change}`)
    return changeState(user, body, documentStates.void)
  },

  'POST /gw/inventory/accountStatementToVoid': ({ body, user }) => changeState(user, body, documentStates.void),
}

/** Answers why not, when the document stays as it is. */
function changeState(user: User, body: Arguments<unknown>, state: string): { info?: string } {
  const entity = openEntity(user, demand(body, 'queryEntityName'))
  demandRight(user, entity, 'update')
  if (!canBeVoid(entity)) throw new Refusal(`${entity.label}没有单据状态`)
  const id = demand(body, 'ids')
  const found = { entity, record: visibleRecord(user, entity, id) }
  if (isVoid(found.record)) return { info: `${entity.label}已作废` }
  const approval = approvalOf(user.oid, found)
  if (state === documentStates.done && approval?.history.at(-1)!.next) return { info: `${entity.label}正在审批，不能确认` }
  if (state === documentStates.void) {
    const shortage = shortageOf(user.oid, movementsOfDocument(user.oid, found).map(reverse))
    if (shortage) return { info: `${shortage}，不能作废` }
    if (approval) end(user, found, approval)
  }
  updateRecord(user, entity, id, { c__zhuangtai: state })
  if (state === documentStates.void) reopenOrder(user, entity, found.record)
  return {}
}

const reverse = (movement: Movement): Movement => ({ ...movement, number: -movement.number })

import { demand, type Endpoints, Refusal } from '../call.ts'
import { forgetComputed, updateRecord } from '../engine/records.ts'
import { demandRight, openEntity, visibleRecord } from '../engine/rights.ts'
import { stored } from '../engine/values.ts'
import { entityOfRecord } from '../entities/index.ts'
import { update } from './records.ts'

export const recordActions: Endpoints = {
  /** Computes the rows of a virtual entity anew, which a record's list of them is about to show. */
  'GET /gw/entity/RelationTriggerUpdate': ({ query, user }) =>
    void forgetComputed(user.oid, openEntity(user, demand(query, 'searchEntity'))),

  'POST /gw/customer/pushData': ({ query, user }) => {
    for (const id of demand(query, 'accountIds').split(',')) {
      const entity = openEntity(user, entityOfRecord(id)?.name ?? id)
      if (!entity.pushedOn) throw new Refusal(`${entity.label}不能推送`)
      demandRight(user, entity, 'update')
      visibleRecord(user, entity, id)
      updateRecord(user, entity, id, { [entity.pushedOn]: stored(new Date(), 5) })
    }
  },

  /** A scanned code changes the record by a rule: goods that leave the house are marked as sent. */
  'GET /gw/QRCodeRule/update': ({ query, user }) => {
    const id = demand(query, 'recordId')
    const orders = openEntity(user, 'SalesOrder')
    if (demand(query, 'ruleId') !== 'ship' || entityOfRecord(id) !== orders) throw new Refusal('没有适用的扫码规则')
    const { c__dingdanzhuangtai: state } = visibleRecord(user, orders, id)
    if (!['1', '2'].includes(state!)) throw new Refusal('订单已发货或已结束')
    return { record_id: update(user, orders, id, { c__dingdanzhuangtai: '3' }) }
  },
}

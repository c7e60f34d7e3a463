import { demand, type Endpoints, Refusal } from '../call.ts'
import { forgetComputed } from '../engine/records.ts'
import { demandRight, findRecord, openEntity } from '../engine/rights.ts'
import { stored } from '../engine/values.ts'
import { updateRecord } from '../engine/writing.ts'
import { update } from './records.ts'

export const recordActions: Endpoints = {
  /** Computes the rows of a virtual entity anew, which a record's list of them is about to show. */
  'GET /gw/entity/RelationTriggerUpdate': ({ query, user }) =>
    void forgetComputed(user.oid, openEntity(user, demand(query, 'searchEntity'))),

  'POST /gw/customer/pushData': ({ query, user }) => {
    for (const id of demand(query, 'accountIds').split(',')) {
      const { entity } = findRecord(user, id)
      if (!entity.pushedOn) throw new Refusal(`${entity.label}不能推送`)
      demandRight(user, entity, 'update')
      updateRecord(user, entity, id, { [entity.pushedOn]: stored(new Date(), 5) })
    }
  },

  /** A scanned code changes the record by a rule: goods that leave the house are marked as sent. */
  'GET /gw/QRCodeRule/update': ({ query, user }) => {
    const id = demand(query, 'recordId')
    const { entity, record } = findRecord(user, id)
    if (demand(query, 'ruleId') !== 'ship' || entity.name !== 'SalesOrder') throw new Refusal('没有适用的扫码规则')
    if (!['1', '2'].includes(record.c__dingdanzhuangtai!)) throw new Refusal('订单已发货或已结束')
    return { record_id: update(user, entity, id, { c__dingdanzhuangtai: '3' }) }
  },
}

/*
 * Moves customers through shared pools by changing three fields of the Account record:
 * owningHighSea for the pool, applyStatus for the claim and owningUser for the owner. The usual
 * path is retweet into a pool, pickUp to claim, then release to give the claim up or
 * retweetAccount to leave the pool. Records are looked up as AccountPool but written as Account.
 */
import { demand, type Endpoints, Refusal } from '../call.ts'
import { recordOf, tableOf } from '../engine/records.ts'
import { demandRight, findRecord, may } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
import { updateRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

/** Customers go into a pool, are claimed there, and come back as customers of their new owner. */
export const pools: Endpoints = {
  'GET /gw/accountPool/getAllPool': ({ user }) => [...tableOf(user.oid, entityNamed('HighSea')).values()]
    .map(({ highSeaId, name }) => ({ id: highSeaId, name })),

  /** Moves a customer into a pool, from the customers or from another pool. */
  'GET /gw/accountPool/retweet': ({ query, user }) => {
    const { highSeaId } = recordOf(user.oid, entityNamed('HighSea'), demand(query, 'highSea'))
    const id = demand(query, 'accountID')
    const pool = entityNamed('AccountPool')
    // A customer already in a pool needs the right to update the pool. Otherwise the id must lead
    // to an Account record that the user may update; other entities are refused.
    if (tableOf(user.oid, pool).has(id)) demandRight(user, pool, 'update')
    else {
      const { entity } = findRecord(user, id)
      if (entity !== customers()) throw new Refusal(`${entity.label}不能转入公海`)
      demandRight(user, entity, 'update')
    }
    // Entering a pool clears claim and owner, so a customer moved from another pool can be claimed
    // afresh.
    updateRecord(user, customers(), id, { owningHighSea: highSeaId!, applyStatus: '', owningUser: '' })
    return '转移成功'
  },

  'POST /gw/accountPool/pickUp': ({ body, user }) => {
    const { accountId, applyStatus } = pooled(user, demand(body, 'id'))
    if (applyStatus) throw new Refusal('该客户已被申领')
    // The checks here test applyStatus only for being empty or not; '1' marks the claim, and
    // owningUser tells whose it is.
    updateRecord(user, customers(), accountId!, { applyStatus: '1', owningUser: user.userId })
    return '申领成功'
  },

  'POST /gw/accountPool/release': ({ body, user }) => {
    const { accountId, applyStatus } = ownPooled(user, demand(body, 'id'))
    if (!applyStatus) throw new Refusal('该客户尚未申领')
    updateRecord(user, customers(), accountId!, { applyStatus: '', owningUser: '' })
    return '释放成功'
  },

  'POST /gw/accountPool/retweetAccount': ({ body, user }) => {
    const { accountId, owningUser } = ownPooled(user, demand(body, 'id'))
    // Emptying owningHighSea takes the customer out of the pool. A claimed one keeps its claimer
    // as owner, even if a manager makes the call; an unclaimed one goes to the caller.
    updateRecord(user, customers(), accountId!, { owningHighSea: '', applyStatus: '', owningUser: owningUser || user.userId })
    return '转客户成功'
  },
}

const customers = () => entityNamed('Account')

const pooled = ({ oid }: User, id: string): Values => recordOf(oid, entityNamed('AccountPool'), id)

/** Whoever claimed a customer decides on it, and so do managers. */
function ownPooled(user: User, id: string): Values {
  const record = pooled(user, id)
  // An unclaimed customer counts as nobody else's and passes. release then refuses it by itself,
  // while retweetAccount accepts it.
  const isOthers = record.applyStatus && record.owningUser !== user.userId
  if (isOthers && !may(user, entityNamed('AccountPool'), 'update')) throw new Refusal('该客户由其他同事申领')
  return record
}

import { demand, type Endpoints, Refusal } from '../call.ts'
import { recordOf, tableOf } from '../engine/records.ts'
import { demandRight, findRecord, may } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
import { addRecord, deleteRecord, updateRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

/** Customers go into a pool, are claimed there, and come back as customers of their new owner. */
export const pools: Endpoints = {
  'GET /gw/accountPool/getAllPool': ({ user }) => [...tableOf(user.oid, entityNamed('HighSea')).values()]
    .map(({ highSeaId, name }) => ({ id: highSeaId, name })),

  /** Moves a customer into a pool, from the customers or from another pool. */
  'GET /gw/accountPool/retweet': ({ query, user }) => {
    const [pool, customers] = [entityNamed('AccountPool'), entityNamed('Account')]
    const { highSeaId } = recordOf(user.oid, entityNamed('HighSea'), demand(query, 'highSea'))
    const { entity, record } = findRecord(user, demand(query, 'accountID'))
    if (entity !== pool && entity !== customers) throw new Refusal(`${entity.label}不能转入公海`)
    demandRight(user, entity, 'update')
    const { accountId, accountName, phone } = record
    const present = entity === pool ? record : [...tableOf(user.oid, pool).values()].find(each => each.accountId === accountId)
    const free = { owningHighSea: highSeaId!, applyStatus: '', owningUser: '' }
    if (present) updateRecord(user, pool, present.accountPoolId!, free)
    else addRecord(user, pool, { ...free, name: accountName!, phone: phone!, accountId: accountId! })
    if (accountId) updateRecord(user, customers, accountId, { owningHighSea: highSeaId! })
    return '转移成功'
  },

  'POST /gw/accountPool/pickUp': ({ body, user }) => {
    const { accountPoolId, applyStatus } = pooled(user, demand(body, 'id'))
    if (applyStatus) throw new Refusal('该客户已被申领')
    updateRecord(user, entityNamed('AccountPool'), accountPoolId!, { applyStatus: '1', owningUser: user.userId })
    return '申领成功'
  },

  'POST /gw/accountPool/release': ({ body, user }) => {
    const { accountPoolId, applyStatus } = ownPooled(user, demand(body, 'id'))
    if (!applyStatus) throw new Refusal('该客户尚未申领')
    updateRecord(user, entityNamed('AccountPool'), accountPoolId!, { applyStatus: '', owningUser: '' })
    return '释放成功'
  },

  'POST /gw/accountPool/retweetAccount': ({ body, user }) => {
    const { accountPoolId, name, phone, accountId, owningUser } = ownPooled(user, demand(body, 'id'))
    const customers = entityNamed('Account')
    const owner = { owningHighSea: '', owningUser: owningUser || user.userId }
    if (accountId) updateRecord(user, customers, accountId, owner)
    else addRecord(user, customers, { ...owner, accountName: name!, phone: phone ?? '', c__kehujibie: '2' })
    deleteRecord(user, entityNamed('AccountPool'), accountPoolId!)
    return '转客户成功'
  },
}

/** What lies in a pool, by its own id or by that of the customer. */
function pooled({ oid }: User, id: string): Values {
  const pool = entityNamed('AccountPool')
  return [...tableOf(oid, pool).values()].find(({ accountId }) => accountId === id) ?? recordOf(oid, pool, id)
}

/** Whoever claimed a customer decides on it, and so do managers. */
function ownPooled(user: User, id: string): Values {
  const record = pooled(user, id)
  const isOthers = record.applyStatus && record.owningUser !== user.userId
  if (isOthers && !may(user, entityNamed('AccountPool'), 'update')) throw new Refusal('该客户由其他同事申领')
  return record
}

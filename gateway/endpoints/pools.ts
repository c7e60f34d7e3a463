import { demand, type Endpoints, Refusal } from '../call.ts'
import { addRecord, deleteRecord, recordOf, tableOf, updateRecord } from '../engine/records.ts'
import { demandRight, may, openEntity, visibleRecord } from '../engine/rights.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

/** Customers go into a pool, are claimed there, and come back as customers of their new owner. */
export const pools: Endpoints = {
  'GET /gw/accountPool/getAllPool': ({ user }) => [...tableOf(user.oid, entityNamed('HighSea')).values()]
    .map(({ highSeaId, name }) => ({ id: highSeaId, name })),

  /** Moves a customer, or one that is in a pool already, into a pool. */
  'GET /gw/accountPool/retweet': ({ query, user }) => {
    const pool = entityNamed('AccountPool')
    const owningHighSea = demand(query, 'highSea')
    recordOf(user.oid, entityNamed('HighSea'), owningHighSea)
    const id = demand(query, 'accountID')
    const free = { owningHighSea, applyStatus: '', owningUser: '', owningBusinessUnit: '' }
    if (tableOf(user.oid, pool).has(id)) {
      demandRight(user, pool, 'update')
      updateRecord(user, pool, id, free)
    } else {
      const customers = openEntity(user, 'Account')
      demandRight(user, customers, 'update')
      const { accountName, phone, owningHighSea: present } = visibleRecord(user, customers, id)
      if (present) throw new Refusal('该客户已在公海中')
      updateRecord(user, customers, id, { owningHighSea })
      addRecord(user, pool, { ...free, name: accountName!, phone: phone!, accountId: id })
    }
    return '转移成功'
  },

  'POST /gw/accountPool/pickUp': ({ body, user }) => {
    const pool = entityNamed('AccountPool')
    const id = demand(body, 'id')
    if (recordOf(user.oid, pool, id).applyStatus) throw new Refusal('该客户已被申领')
    updateRecord(user, pool, id, {
      applyStatus: '1', owningUser: user.userId, owningBusinessUnit: user.profile.businessUnitId!,
    })
    return '申领成功'
  },

  'POST /gw/accountPool/release': ({ body, user }) => {
    const id = demand(body, 'id')
    if (!openRecord(user, id).applyStatus) throw new Refusal('该客户尚未申领')
    updateRecord(user, entityNamed('AccountPool'), id, { applyStatus: '', owningUser: '', owningBusinessUnit: '' })
    return '释放成功'
  },

  'POST /gw/accountPool/retweetAccount': ({ body, user }) => {
    const id = demand(body, 'id')
    const { name, phone, accountId, owningUser, owningBusinessUnit } = openRecord(user, id)
    const customers = entityNamed('Account')
    const owner = {
      owningHighSea: '',
      owningUser: owningUser || user.userId,
      owningBusinessUnit: owningBusinessUnit || user.profile.businessUnitId!,
    }
    if (accountId) updateRecord(user, customers, accountId, owner)
    else addRecord(user, customers, { ...owner, accountName: name!, phone: phone ?? '', c__kehujibie: '2' })
    deleteRecord(user, entityNamed('AccountPool'), id)
    return '转客户成功'
  },
}

/** Whoever claimed a customer decides on it, and so do managers. */
function openRecord(user: User, id: string) {
  const pool = entityNamed('AccountPool')
  const record = recordOf(user.oid, pool, id)
  const isOthers = record.applyStatus && record.owningUser !== user.userId
  if (isOthers && !may(user, pool, 'update')) throw new Refusal('该客户由其他同事申领')
  return record
}

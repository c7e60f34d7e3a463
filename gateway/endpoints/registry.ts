/*
 * Looks up companies by name and returns one of them laid out for a form. A user first gets a list
 * of short entries, then asks for one by its id; each request passes demandRegistry before
 * anything is read. Both lookups draw on companiesFor, so an id from the list is found again.
 */
import { demand, type Endpoints, Refusal } from '../call.ts'
import { shown, tableOf } from '../engine/records.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { type RegisteredCompany, registeredCompanies } from '../organisation/registry.ts'

/**
 * The order of the keys is the order of the rows in the layout. The type demands a label for each
 * property but id, so a new property without one does not compile.
 */
const labels: Record<Exclude<keyof RegisteredCompany, 'id'>, string> = {
  name: '企业名称',
  legalPerson: '法定代表人',
  founded: '成立日期',
  capital: '注册资本',
  address: '注册地址',
  trade: '所属行业',
  staff: '参保人数',
  phone: '联系电话',
}

/** Where the company keeps what the registry knows. */
const mappings = [
  { key: 'name', value: 'accountName' },
  { key: 'address', value: 'c__dizhi' },
  { key: 'trade', value: 'c__suoshuhangye' },
  { key: 'staff', value: 'c__yuangongshu' },
  { key: 'phone', value: 'phone' },
]

/** The public register of companies, where the organisation pays for it. */
export const registry: Endpoints = {
  'GET /gw/business/GetEnableBusinessInfo': ({ user }) => demandRegistry(user),

  'GET /gw/business/QueryBusinessInfoList': ({ query, user }) => {
    demandRegistry(user)
    const name = demand(query, 'accountName').trim()
    return companiesFor(user).filter(company => company.name.includes(name))
      .map(({ id, name: accountName, legalPerson, founded }) => ({ id, name: accountName, legalPerson, founded }))
  },

  'GET /gw/business/GetBusinessInfo': ({ query, user }) => {
    demandRegistry(user)
    const company = companiesFor(user).find(({ id }) => id === demand(query, 'id'))
    if (!company) throw new Refusal('没有查到该企业的工商信息')
    const layout = Object.entries(labels).map(([name, label]) => ({ name, label, value: company[name as keyof RegisteredCompany] }))
    // Layout and mappings travel as JSON text inside the answer, not as objects.
    return { layout: JSON.stringify(layout), mappings: JSON.stringify(mappings) }
  },
}

function demandRegistry({ oid }: User) {
  if (oid !== '1001') throw new Refusal('贵公司未开通工商信息查询')
}

/** One of them is a customer already. */
function companiesFor({ oid }: User): RegisteredCompany[] {
  const accounts = entityNamed('Account')
  // Takes the first account without an owningHighSea; the organisation must have at least one, or
  // the reads below fail.
  const known = [...tableOf(oid, accounts).values()].find(({ owningHighSea }) => !owningHighSea)!
  const [trade, address] = ['c__suoshuhangye', 'c__dizhi'].map(name => shown(oid, accounts.fields.get(name)!, known[name]))
  // Only the part of the address before the first '$$' is kept: 'A$$B' gives 'A'.
  return [...registeredCompanies, {
    id: '91330999', name: known.accountName!, legalPerson: '金晓峰', founded: '2011-06-30', capital: '1000万元',
    address: address!.split('$$')[0]!, trade: trade!, staff: known.c__yuangongshu!, phone: known.phone!,
  }]
}

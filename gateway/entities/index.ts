import { AsyncLocalStorage } from 'node:async_hooks'
import { Refusal } from '../call.ts'
import type { Entity } from '../engine/model.ts'
import { accounts } from './accounts.ts'
import { analysis } from './analysis.ts'
import { attendance } from './attendance.ts'
import { calls } from './calls.ts'
import { company } from './company.ts'
import { conference } from './conference.ts'
import { customers } from './customers.ts'
import { entrance } from './entrance.ts'
import { followUps } from './followUps.ts'
import { money } from './money.ts'
import { outerFormEntities } from './outerForms.ts'
import { pools } from './pools.ts'
import { posts } from './posts.ts'
import { products } from './products.ts'
import { sales } from './sales.ts'
import { statement } from './statement.ts'
import { stock } from './stock.ts'
import { teaShop } from './teaShop/index.ts'
import { terms } from './terms.ts'
import { trees } from './trees.ts'
import { visits } from './visits.ts'
import { vouchers } from './vouchers.ts'

type Entities = Map<string, Entity>

const named = (list: readonly Entity[]): Entities => new Map(list.map(entity => [entity.name, entity]))

/** In this order the lists of related records stand on a record. */
const anyCompany = named([
  ...followUps, ...customers, ...sales, ...products, ...money, ...accounts, statement, ...terms, ...stock, ...vouchers, ...visits,
  ...analysis, ...pools,
  ...conference, ...entrance, ...outerFormEntities,
  ...company, ...trees,
  ...posts, ...attendance, ...calls,
])

/** Companies that keep other kinds of records: of two with one name, the later one counts. */
const companies: Record<string, Entities> = {
  1002: named([
    ...followUps, ...customers, ...money, ...accounts, statement, ...terms, ...analysis, ...pools, ...company, ...trees, ...posts,
    ...attendance, ...calls, ...teaShop,
  ]),
}

const served = new AsyncLocalStorage<string>()

/** Answers a user of this company: until it is done, all names of entities mean its own. */
export const inCompany = <T>(oid: string, answer: () => T): T => served.run(oid, answer)

export const entities = (): Entities => companies[served.getStore() ?? ''] ?? anyCompany

/** Tasks are follow-ups under another name. */
export function entityNamed(name: string): Entity {
  const entity = entities().get(name === 'Task' ? 'Activity' : name)
  if (!entity) throw new Refusal(`样例组织没有模块 ${name}`)
  return entity
}

/** The documents that these records are lines of. */
export const masterOf = ({ name }: Entity) => [...entities().values()].find(({ lines }) => lines?.entity === name)

/** The entity of a record, which its id begins with. */
export const entityOfRecord = (id: string) => [...entities().values()].find(({ code }) => id.startsWith(`${code}-`))

import { Refusal } from '../call.ts'
import type { Entity } from '../engine/model.ts'
import { analysis } from './analysis.ts'
import { company } from './company.ts'
import { conference } from './conference.ts'
import { customers } from './customers.ts'
import { entrance } from './entrance.ts'
import { followUps } from './followUps.ts'
import { money } from './money.ts'
import { pools } from './pools.ts'
import { sales } from './sales.ts'
import { stock } from './stock.ts'
import { terms } from './terms.ts'
import { trees } from './trees.ts'
import { visits } from './visits.ts'
import { vouchers } from './vouchers.ts'

/** In this order the lists of related records stand on a record. */
export const entities = new Map([
  ...followUps, ...customers, ...sales, ...money, ...terms, ...stock, ...vouchers, ...visits, ...analysis, ...pools, ...conference, ...entrance, ...company, ...trees,
].map(entity => [entity.name, entity]))

export function entityNamed(name: string): Entity {
  const entity = entities.get(name)
  if (!entity) throw new Refusal(`样例组织没有模块 ${name}`)
  return entity
}

/** The documents that these records are lines of. */
export const masterOf = ({ name }: Entity) => [...entities.values()].find(({ lines }) => lines?.entity === name)

/** The entity of a record, which its id begins with. */
export const entityOfRecord = (id: string) => [...entities.values()].find(({ code }) => id.startsWith(`${code}-`))

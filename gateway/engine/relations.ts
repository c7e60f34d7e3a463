import { entities, masterOf } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import type { Entity } from './model.ts'
import { tableOf } from './records.ts'
import { type Found, rightsOn, sees, visibleRecords } from './rights.ts'
import type { Values } from './values.ts'

/** The entities whose records may refer to those of this one, with the fields that do; hidden ones are left out. */
export const relationsOf = (user: User, entity: Entity) => [...entities().values()].flatMap(other => {
  if (rightsOn(user, other).sees === 'nothing' || masterOf(other)) return []
  const fields = [...other.fields.values()]
    .filter(({ to, relates, readOnly }) => to === entity.name && !readOnly || relates && entity.followUps)
    .map(({ name }) => name)
  return fields.length ? [{ entity: other, fields }] : []
})

export const recordsWith = (user: User, entity: Entity, fields: string[], id: string): Values[] =>
  visibleRecords(user, entity).filter(row => fields.some(field => row[field] === id))

/** The entities that this one refers to, with the fields that do; people, departments and trees do not count. */
export const referencesOf = (user: User, entity: Entity) => [...entities().values()].flatMap(other => {
  if (['User', 'BusinessUnit'].includes(other.name) || other.above || rightsOn(user, other).sees === 'nothing') return []
  const fields = [...entity.fields.values()].filter(({ to }) => to === other.name).map(({ name }) => name)
  return fields.length ? [{ entity: other, fields }] : []
})

/** The records that refer to this one, and those that it refers to, as far as the user sees them. */
export function recordsAround(user: User, { entity, record }: Found): Found[] {
  const relations = relationsOf(user, entity).flatMap(({ entity: other, fields }) =>
    recordsWith(user, other, fields, record[entity.id]!).map(found => ({ entity: other, record: found })))
  const references = referencesOf(user, entity).flatMap(({ entity: other, fields }) => fields
    .map(field => ({ entity: other, record: tableOf(user.oid, other).get(record[field]!)! }))
    .filter(found => found.record && sees(user, other, found.record)))
  return [...relations, ...references]
}

import type { CascadeAnswer, CascadeEntry, MappingEntry } from '../../src/services/universal/forms.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import type { Entity, Field } from './model.ts'
import { openLines } from './orders.ts'
import { linesOf, nameOf, shown, tableOf } from './records.ts'
import { openEntity, reads, sees, visibleRecord, visibleRecords } from './rights.ts'
import type { Values } from './values.ts'

/** A record that is chosen in a reference of a form. */
export interface Chosen {
  user: User
  entity: Entity
  field: Field
  id: string
}

/** What other references offer from now on, and which of them take the first record that is left. */
export function cascadeOf({ user, entity, field, id }: Chosen): CascadeAnswer {
  const { narrows = {}, takesFirst = '' } = entity.choices?.[field.name] ?? {}
  return {
    value: nameOf(user.oid, entityNamed(field.to!), id),
    cascade: Object.entries(narrows).map(([associateField, relationField]): CascadeEntry => ({
      associateField,
      relationField,
      ...takesFirst.split(' ').includes(associateField) && {
        mainField: associateField,
        result: firstWith(user, entityNamed(entity.fields.get(associateField)!.to!), relationField, id),
      },
    })),
  }
}

const firstWith = (user: User, entity: Entity, field: string, id: string) => visibleRecords(user, entity)
  .filter(record => record[field] === id)
  .slice(0, 1)
  .map(record => ({ id: record[entity.id]!, name: nameOf(user.oid, entity, record[entity.id]!) }))

/** The values that the chosen record brings along. An owner always brings the department. */
export function mappingOf({ user, entity, field, id }: Chosen): MappingEntry[] {
  const source = openEntity(user, field.to!)
  const fills = { ...field.name === 'owningUser' && { owningBusinessUnit: 'businessUnitId' }, ...entity.choices?.[field.name]?.fills }
  return fill(user, entity, fills, source, visibleRecord(user, source, id))
}

/** The same for all references of a line, as far as they are new. */
export function broughtBy(user: User, entity: Entity, line: Record<string, unknown>, before: Values = {}): Values {
  const entries = Object.entries(line).flatMap(([name, id]) => {
    const field = entity.fields.get(name)
    return field?.to && id && id !== before[name] ? mappingOf({ user, entity, field, id: String(id) }) : []
  })
  return Object.fromEntries(entries.map(({ destName, destValue }) => [destName, encodeURI(destValue)]))
}

/** The lines that the chosen record brings along. */
export function linesFrom({ user, entity, field, id }: Chosen): MappingEntry[][] {
  const fills = entity.choices?.[field.name]?.fillsLines
  if (!fills) return []
  const source = openEntity(user, field.to!)
  visibleRecord(user, source, id)
  const lines = entity.settles?.order === field.name ? openLines(user.oid, entity, id) : linesOf(user.oid, source, id)
  return lines.map(line =>
    fill(user, entityNamed(entity.lines!.entity), fills, line.entity, line.values))
}

function fill(user: User, entity: Entity, fills: Record<string, string> = {}, source: Entity, record: Values): MappingEntry[] {
  return Object.entries(fills).flatMap(([destName, path]) => {
    const destination = entity.fields.get(destName)!
    const found = valueAt(user, source, record, path)
    if (!found || !reads(user, destination)) return []
    const { field, value } = found
    // A reference names the record, also when that is the source itself; a place shows its address without the coordinates.
    const label = shown(user.oid, destination.to ? destination : field, value)
    return [{ destName, destValue: value, destLabel: label.split('$$')[0]! }]
  })
}

/** The value of a field, or of one in a record that the first refers to. */
function valueAt(user: User, entity: Entity, record: Values, path: string): { field: Field; value: string } | undefined {
  const [name = '', rest] = path.split('.')
  const field = entity.fields.get(name)!
  if (!reads(user, field)) return undefined
  const value = record[name] ?? ''
  if (!rest) return { field, value }
  const next = entityNamed(field.to!)
  const named = tableOf(user.oid, next).get(value)
  // Whoever sees a contact does not see its customer by that.
  return named && sees(user, next, named) ? valueAt(user, next, named, rest) : undefined
}

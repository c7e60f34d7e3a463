/*
 * Builds the timeline of one record from the record itself and the rows that refer to it through
 * its relations. Both become entries of the same shape, so they can be sorted together by creation
 * time and cut to twenty.
 */
import type { ProgressEntry } from '../../src/services/universal/approval.ts'
import { demand, type Endpoints } from '../call.ts'
import { nameOf } from '../engine/records.ts'
import { recordsWith, relationsOf } from '../engine/relations.ts'
import { openEntity, visibleRecord } from '../engine/rights.ts'
import { entityNamed } from '../entities/index.ts'

/** What happened around a record: it was made, and others were made for it. */
export const progress: Endpoints = {
  'GET /gw/progressAxis/GetProgress': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    if (!entity.followUps) return []
    const record = visibleRecord(user, entity, demand(query, 'entityId'))
    // Virtual entities and those with isSecondPwd set are skipped, so their rows never reach the
    // timeline.
    const related = relationsOf(user, entity).flatMap(({ entity: other, fields }) =>
      other.virtual || other.setting?.isSecondPwd ? [] : recordsWith(user, other, fields, record[entity.id]!)
        .map(row => ({ entity: other, row })))
    // The cut follows the sort: of 25 entries the five oldest drop out, perhaps the record itself.
    return [{ entity, row: record }, ...related]
      .toSorted((a, b) => b.row.createdOn!.localeCompare(a.row.createdOn!))
      .slice(0, 20)
      .map(({ entity: { name, label, id }, row }): ProgressEntry => ({
        progressAxisLogId: row[id]!,
        entity: name,
        entityId: row[id]!,
        entityName: label,
        menuLabel: label,
        content: nameOf(user.oid, entityNamed(name), row[id]!),
        createdBy: nameOf(user.oid, entityNamed('User'), row.createdBy!),
        createdOn: row.createdOn,
      }))
  },
}

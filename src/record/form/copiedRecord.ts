import { cellsOf } from '../entity/layoutCells.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import type { StoredDocument } from '@/form/storedLines.ts'
import type { EntityLayout, LayoutArea, LayoutCell } from '@/services/universal/entities.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

/** What a copy takes over of a document: all but the records that are gone, with which it could not be saved. */
export async function withoutGone({ areas, hasDetail }: EntityLayout, { record, lines }: StoredDocument): Promise<StoredDocument> {
  const [entityMessage, inLines] = await Promise.all([
    presentIn(areas, record.entityMessage),
    Promise.all(lines.map(async line => ({ ...line, fields: await presentIn(hasDetail?.detailInfoAreas ?? [], line.fields) }))),
  ])
  return { record: { ...record, entityMessage }, lines: inLines }
}

function presentIn(areas: readonly LayoutArea[], fields: readonly EntityField[]): Promise<EntityField[]> {
  const references = new Map(areas.flatMap(cellsOf).filter(({ type }) => type.startsWith('reference')).map(cell => [cell.name, cell]))
  return Promise.all(fields.map(async field => {
    const cell = references.get(field.fieldName)
    const records = recordsIn(field)
    const gone = cell ? await Promise.all(records.map(({ label, fieldValue }) => !label && isGone(cell, fieldValue))) : []
    if (!gone.includes(true)) return field
    const fieldValues = records.filter((_, index) => !gone[index])
    return { ...field, fieldValues, label: fieldValues.map(({ label }) => label).join(), fieldValue: fieldValues.map(({ fieldValue }) => fieldValue).join() }
  }))
}

function recordsIn({ label = '', fieldValue = '', fieldValues }: EntityField) {
  const names = label.split(',')
  return fieldValues?.length ? fieldValues : fieldValue.split(',').filter(Boolean).map((id, index) => ({ fieldValue: id, label: names[index] ?? '' }))
}

/** What has no name, or none that the user may read, can still be there. */
async function isGone({ entity, name, to = '' }: LayoutCell, id: string): Promise<boolean> {
  const { reason } = await quietly(() => req_GetEntityCascade(id, entity, name))
  // A server in trouble may refuse once.
  return reason === 'refused' && (await quietly(() => req_genericEntityGetEntityData(to, id))).reason === 'refused'
}

import { cellsOf } from '../entity/layoutCells.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import type { FieldFile } from '@/fields/control.ts'
import { filesIn } from '@/fields/files.ts'
import type { Form } from '@/form/form.ts'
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

/**
 * The pictures and files that a copy starts with are those of its customer, such as a signed contract: they go with them, and come
 * back. What was added since stays.
 */
export function followCustomer(form: Form, stored: readonly EntityField[]) {
  const customer = form.controls().find(({ type, to, entity }) => type === 'reference' && to === 'Account' && entity !== to)
  const owner = stored.find(({ fieldName }) => fieldName === customer?.name)?.fieldValue
  if (!owner) return
  const copied = new Set(form.controls().flatMap(filesIn).flatMap(({ path }) => path || []))
  const gone = new Map<string, readonly FieldFile[]>()

  form.onChange(({ control, chain }) => {
    if (control !== customer || !control.g_fieldValue) return
    const isBack = control.g_fieldValue === owner
    for (const { name, g_value } of form.controls()) {
      if (!Array.isArray(g_value)) continue
      const moved = isBack ? gone.get(name) ?? [] : g_value.filter(({ path }) => copied.has(path))
      if (!moved.length) continue
      gone.set(name, isBack ? [] : moved)
      const left = isBack ? [...moved, ...g_value] : g_value.filter(file => !moved.includes(file))
      form.change({ field: name }, { g_value: left }, { cause: 'mappedByChoice', after: { chain } })
    }
  })
}

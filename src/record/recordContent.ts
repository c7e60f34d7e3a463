/*
 * Joins a layout with a record's data by field name. A finder over the stored fields serves the
 * controls of each area, the record's name is picked from those controls, and detail lines become
 * rows on their own. A missing layout gives no sections or columns, missing data no controls or
 * rows.
 */
import type { ListField } from './list/layout.ts'
import type { FormSection } from './sections.ts'
import type { FormControl } from '@/fields/control.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import type { EntityLayout, LayoutArea } from '@/services/universal/entities.ts'
import type { EntityField, EntityRecordData } from '@/services/universal/records.ts'

export interface RecordContent {
  name: string
  sections: FormSection[]
  lines: { entity: string; title: string; fields: ListField[]; records: ListRecord[] }
}

/** What a record page draws: the layout filled with what the record has. */
export function recordContent(layout: EntityLayout | undefined, data: EntityRecordData | undefined): RecordContent {
  const fields = fieldFinder(data?.entityMessage)
  const sections = (layout?.areas ?? []).map((area): FormSection => ({
    id: area.id, title: area.title, isOpen: area.isSpread === 'false', controls: controlsOf(area, fields),
  }))
  // Searches only what is drawn: a name field that is empty, or third in its row, leaves the name
  // empty.
  const named = sections.flatMap(({ controls }) => controls).findLast(({ name }) => name === data?.nameField)
  const detail = layout?.hasDetail
  const [cells = []] = (detail?.detailLayout ?? []).map(lineFields)
  return {
    name: String(named?.g_value ?? ''),
    sections,
    lines: {
      entity: detail?.detailEntityName ?? '',
      title: detail?.detailEntityLabel || '明细',
      fields: cells,
      records: (data?.detail?.detailMessages ?? []).map(lineRecord),
    },
  }
}

type FindField = (name: string) => EntityField | undefined

function fieldFinder(fields: readonly EntityField[] = []): FindField {
  // If a field name comes twice, the last one wins.
  const byName = new Map(fields.map(field => [field.fieldName, field]))
  return name => byName.get(name)
}

/** A cell that the user may not read, or that the record leaves empty, has no place on the page. */
const controlsOf = ({ rows }: LayoutArea, fieldOf: FindField): FormControl[] => rows
  .flatMap(({ cells }) => cells.slice(0, 2))
  .filter(({ readable, canUpdate }) => readable || canUpdate)
  .flatMap(cell => {
    const { label, fieldValue } = fieldOf(cell.name) ?? {}
    // With label "是" and value "1", the control shows "是" and keeps "1" beside it.
    return label || fieldValue ? [{ ...cell, g_value: label || fieldValue, g_fieldValue: fieldValue }] : []
  })

/**
 * `isHalf` counts the cells before the filter, so a readable cell next to an unreadable one stays
 * half.
 */
const lineFields = ({ rows }: LayoutArea): ListField[] => rows.flatMap(({ cells }) => cells
  .filter(({ readable }) => readable)
  .map(({ name, label, type }) => ({ name, label, type, isHalf: cells.length > 1 })))

/**
 * The id is the value of the first field with an `entityId`, and comes after the spread so that it
 * replaces a field named "id".
 */
const lineRecord = (line: readonly EntityField[]): ListRecord => ({
  ...Object.fromEntries(line.map(({ fieldName, label, fieldValue }) => [fieldName, label || fieldValue])),
  id: line.find(({ entityId }) => entityId)?.fieldValue ?? '',
})

/*
 * Fills a layout with what a stored record holds, for display. Cells are matched to the record's
 * fields by name and merged into controls, area by area, while detail messages become rows that
 * share one set of columns. recordContent joins both halves, and recordSections also serves alone
 * for other layouts and fields. Nothing is kept between calls.
 */
import { cellsOf } from '../entity/layoutCells.ts'
import type { ListField } from '../list/layout.ts'
import { colorFinder, type ColorFinder } from '../list/rows.ts'
import { eachField } from '@/form/controls.ts'
import { lineId } from '@/form/storedLines.ts'
import type { FormControl } from '@/fields/control.ts'
import { mergeField } from '@/fields/fieldType.ts'
import type { FormSection } from '@/form/form.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import type { DetailLayout, EntityLayout, LayoutArea, LayoutCell } from '@/services/universal/entities.ts'
import type { EntityField, EntityRecordData } from '@/services/universal/records.ts'

export interface RecordLines {
  entity: string
  title: string
  fields: readonly ListField[]
  records: readonly ListRecord[]
  colorOf: ColorFinder
  /** What a line looks like in full, and what the record brought of each. */
  layout: SectionLayout
  stored: readonly (readonly EntityField[])[]
}

/**
 * As much of a layout as recordSections reads, so the areas of a detail line fit as well as those
 * of a whole entity.
 */
type SectionLayout = Pick<EntityLayout, 'areas' | 'pickList'>

export interface RecordContent {
  name: string
  sections: readonly FormSection[]
  lines: RecordLines
}

export function recordContent(
  layout: EntityLayout | undefined, data: EntityRecordData | undefined, emptyFields: boolean,
): RecordContent {
  const sections = layout && data ? recordSections(layout, data.entityMessage, emptyFields) : []
  // Only controls that are shown are searched, so a name field that was filtered out leaves the
  // name empty. If several cells carry the field, the last one counts.
  const named = sections.flatMap(({ controls }) => controls).findLast(({ name }) => name === data?.nameField)
  return { name: String(named?.g_value ?? ''), sections, lines: recordLines(layout?.hasDetail, data?.detail?.detailMessages) }
}

/** For telling whether the record has changed for its readers. The time of the last change is left out: it says nothing by itself. */
export function shownText(layout?: EntityLayout, data?: EntityRecordData): string {
  const names = new Set(layout?.areas.flatMap(cellsOf).map(({ name }) => name))
  // The value goes before the label here, so a label that changes while its value stays makes no
  // difference.
  const text = ({ fieldName, label, fieldValue, fieldValues }: EntityField) => [fieldName, fieldValue || label, fieldValues?.map(each => each.fieldValue)]
  const shown = data?.entityMessage.filter(({ fieldName }) => names.has(fieldName) && !['modifiedOn', 'modifiedBy'].includes(fieldName))
  // Without layout and data this still gives a text, "[null,null]", so results can be compared at
  // any time.
  return JSON.stringify([shown?.map(text), data?.detail?.detailMessages.map(line => line.map(text))])
}

export function recordSections(
  { areas, pickList }: SectionLayout, stored: readonly EntityField[], emptyFields = false,
): FormSection[] {
  const fields = new Map(stored.map(field => [field.fieldName, field]))
  const options = new Map(pickList.map(list => [list.fieldName, list.options]))
  // A cell that the record has no field for gets one with a name only. It counts as empty, and
  // shows only with `emptyFields`.
  const fieldOf = ({ name }: LayoutCell) => fields.get(name) ?? { fieldName: name }
  const controlsOf = (area: LayoutArea): FormControl[] => eachField(
    cellsOf(area).filter(cell => (cell.readable || cell.canUpdate) && (emptyFields || hasValue(fieldOf(cell)))),
    cell => mergeField({ ...cell, g_pickListOptions: options.get(cell.name) }, fieldOf(cell)),
  )
  // `isSpread` is text, hence the comparison with a string. An area whose cells were all filtered
  // out still gives a section, with no controls.
  return areas.map(area => ({ id: area.id, title: area.title, isOpen: area.isSpread === 'false', controls: controlsOf(area) }))
}

const hasValue = ({ label, fieldValue, fieldValues }: EntityField) => !!(label || fieldValue || fieldValues?.length)

/**
 * "订单" becomes "订单明细", while "订单明细" stays as it is.
 */
export const linesTitle = (label: string) => label.includes('明细') ? label : `${label}明细`

function recordLines(layout: DetailLayout | undefined, messages: readonly EntityField[][] = []): RecordLines {
  const { detailEntityName = '', detailEntityLabel = '', detailLayout = [], detailPickList = [], detailInfoAreas = [] } = layout ?? {}
  // Without a detail layout the messages are dropped, as there would be no columns to show them
  // in.
  const stored = layout ? messages : []
  // A field that no line has a value for gets no room on any.
  const used = new Set(stored.flat().filter(hasValue).map(({ fieldName }) => fieldName))
  // Columns come from the first detail area alone. `isHalf` looks at the row before filtering: of
  // two cells with one unused, the other stays half as wide.
  const fields = (detailLayout[0]?.rows ?? []).flatMap(({ cells }) => cells
    .filter(({ readable, name }) => readable && used.has(name))
    .map(({ name, label, type }): ListField => ({ name, label, type, isHalf: cells.length > 1 })))
  const colors = detailPickList.map(({ fieldName, options }) =>
    [fieldName, options.map(({ lable, color }) => ({ label: lable, color }))])
  // `records` and `stored` keep the order of the messages, so an index means the same line in
  // both.
  return {
    entity: detailEntityName,
    title: linesTitle(detailEntityLabel),
    fields,
    records: stored.map(line => lineRecord(line, fields)),
    colorOf: colorFinder([Object.fromEntries(colors)]),
    layout: { areas: detailInfoAreas, pickList: detailPickList },
    stored,
  }
}

/**
 * A label goes before the value, and percent columns get their sign here: "15" becomes "15%", but
 * an empty value stays empty. The id is set last, so a field named "id" cannot replace it.
 */
function lineRecord(stored: readonly EntityField[], fields: readonly ListField[]): ListRecord {
  const percents = new Set(fields.filter(({ type }) => type === 'percent').map(({ name }) => name))
  const values = stored.map(({ fieldName, label, fieldValue }) => {
    const value = label || fieldValue
    return [fieldName, value && percents.has(fieldName) ? `${value}%` : value]
  })
  return { ...Object.fromEntries(values), id: lineId(stored) }
}

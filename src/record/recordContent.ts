import type { CardRow } from './rows.ts'
import type { FormSection } from './sections.ts'
import type { FormControl } from '@/fields/control.ts'
import type { EntityLayout, LayoutArea, LayoutCell } from '@/services/universal/entities.ts'
import type { EntityField, EntityRecordData } from '@/services/universal/records.ts'

/** A detail line as a card. */
export interface LineCard {
  id: string
  cells: CardRow
}

export interface RecordContent {
  name: string
  sections: FormSection[]
  lines: { entity: string; title: string; cards: LineCard[] }
}

/** What a record page draws: the layout filled with what the record has. */
export function recordContent(layout: EntityLayout | undefined, data: EntityRecordData | undefined): RecordContent {
  const fields = fieldFinder(data?.entityMessage)
  const sections = (layout?.areas ?? []).map((area): FormSection => ({
    id: area.id, title: area.title, isOpen: area.isSpread === 'false', controls: controlsOf(area, fields),
  }))
  const named = sections.flatMap(({ controls }) => controls).findLast(({ name }) => name === data?.nameField)
  const detail = layout?.hasDetail
  const [cells = []] = (detail?.detailLayout ?? []).map(lineCells)
  return {
    name: String(named?.g_value ?? ''),
    sections,
    lines: {
      entity: detail?.detailEntityName ?? '',
      title: detail?.detailEntityLabel || '明细',
      cards: (data?.detail?.detailMessages ?? []).map(line => lineCard(cells, line)),
    },
  }
}

type FindField = (name: string) => EntityField | undefined

function fieldFinder(fields: readonly EntityField[] = []): FindField {
  const byName = new Map(fields.map(field => [field.fieldName, field]))
  return name => byName.get(name)
}

/** A cell that the user may not read, or that the record leaves empty, has no place on the page. */
const controlsOf = ({ rows }: LayoutArea, fieldOf: FindField): FormControl[] => rows
  .flatMap(({ cells }) => cells.slice(0, 2))
  .filter(({ readable, canUpdate }) => readable || canUpdate)
  .flatMap(cell => {
    const { label, fieldValue } = fieldOf(cell.name) ?? {}
    return label || fieldValue ? [{ ...cell, g_value: label || fieldValue, g_fieldValue: fieldValue }] : []
  })

/** A field that shares its layout row takes half the card. */
const lineCells = ({ rows }: LayoutArea) => rows.flatMap(({ cells }) =>
  cells.filter(({ readable }) => readable).map(cell => ({ cell, g_showModel: cells.length < 2 ? 'line' as const : 'view' as const })))

function lineCard(cells: { cell: LayoutCell; g_showModel: 'line' | 'view' }[], line: readonly EntityField[]): LineCard {
  const fieldOf = fieldFinder(line)
  return {
    id: line.find(({ entityId }) => entityId)?.fieldValue ?? '',
    cells: cells.map(({ cell, g_showModel }) => {
      const { label, fieldValue } = fieldOf(cell.name) ?? {}
      return { key: cell.label, name: cell.name, type: cell.type, g_showModel, value: label || fieldValue }
    }),
  }
}

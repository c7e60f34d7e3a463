import { layoutStorage } from './layoutStorage.ts'
import { businessUnit, type CardArea, cardAreas, hiddenUnitField } from '@/record/rows.ts'
import {
  type CardLayoutArea, type ColumnRecord, req_apiUniversalGridColumnFields, req_apiUniversalGridColumnLayout,
} from '@/services/universal/lists.ts'

/** What the rows of a list are made of; `fields` are the names to ask for. */
export type ListLayout =
  | { mode: 1; areas: CardArea[]; fields: string[] }
  | { mode: 2; columns: ColumnRecord[]; fields: string[] }

type Loaded = ListLayout | { failure: string }

/** Departments have one table for everybody. */
const unitColumns: ColumnRecord[] = [
  { fieldLabel: '部门名称', fieldName: 'name' },
  { fieldLabel: '部门保密', fieldName: 'c__bumenbaomi' },
  { fieldLabel: '部门代码', fieldName: 'unitCode' },
  { fieldLabel: '上级部门', fieldName: 'parentBusinessUnitId' },
  { fieldLabel: '部门属性', fieldName: 'c__bumenshuxing' },
  { fieldLabel: '详细描述', fieldName: 'description' },
]

/**
 * The layout that this user keeps for the entity, else the server's, which is kept from then on.
 * With `isNew` the server is asked in any case; what is kept stays until it has answered.
 */
export const loadLayout = (entity: string, mode: number, isNew = false): Promise<Loaded> =>
  mode === 2 ? loadColumns(entity, isNew) : loadCards(entity, isNew)

async function loadCards(entity: string, isNew: boolean): Promise<Loaded> {
  const kept = !isNew && layoutStorage.read(entity, 'from', 'fromLayout')
  if (kept) return cards(entity, kept)
  const { success, data, msg } = await req_apiUniversalGridColumnLayout(entity)
  if (!success) return { failure: msg }
  layoutStorage.keep(entity, 'from', 'fromLayout', data)
  return cards(entity, data)
}

function cards(entity: string, layout: CardLayoutArea[]): ListLayout {
  const areas = cardAreas(layout)
  const fields = new Set(areas.flatMap(({ rows }) => rows.map(({ name }) => name)))
  if (entity === businessUnit) fields.add(hiddenUnitField)
  return { mode: 1, areas, fields: [...fields] }
}

async function loadColumns(entity: string, isNew: boolean): Promise<Loaded> {
  if (entity === businessUnit) return table(unitColumns, [hiddenUnitField])
  const kept = !isNew && layoutStorage.read(entity, 'card', 'fromLayout')
  if (kept) return table(kept)
  const { success, data, msg } = await req_apiUniversalGridColumnFields(entity)
  if (!success) return { failure: msg }
  layoutStorage.keep(entity, 'card', 'fromLayout', data)
  return table(data)
}

const table = (columns: ColumnRecord[], more: string[] = []): ListLayout =>
  ({ mode: 2, columns, fields: [...columns.map(({ fieldName }) => fieldName), ...more] })

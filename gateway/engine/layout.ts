/*
 * Turns the description of an entity into the card, form and line layouts that a client draws,
 * according to the rights of the user. Fields become cells in formCell, areas puts the cells into
 * titled sections, and rowsOf pairs the short ones. formLayout adds the option lists and, where an
 * entity has lines, their layout too. Nothing is kept between calls.
 */
import type { EntityLayout, FormLayout, LayoutArea, LayoutCell } from '../../src/services/universal/entities.ts'
import { Refusal } from '../call.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import type { Entity, Field } from './model.ts'
import { reaches, reads, rightsOn, writes } from './rights.ts'
import { filtersOf } from './rules.ts'

/** The fields of a text that lists their names, as far as the user may read them. */
export const fieldsIn = (user: User, entity: Entity, names: string, isOpen = reads) =>
  names.split(' ').map(name => entity.fields.get(name)!).filter(field => isOpen(user, field))

/** What a picker of these records shows; their name comes first. */
export const pickerFields = (entity: Entity) => entity.search.replaceAll(' ', ',')

/** The cell of a field in a card layout. */
const cardCell = ({ name, label, type }: Field) => ({ name, label, type })

/**
 * A row whose fields the user may not read is left out, so the card has no empty rows.
 */
export const cardLayout = (user: User, entity: Entity) => entity.card
  ? [{
      id: `${entity.name}-card`,
      title: entity.label,
      rows: entity.card
        .map(row => ({ cells: fieldsIn(user, entity, row).map(cardCell) }))
        .filter(({ cells }) => cells.length),
    }]
  : []

/** The cell of a field in a form layout. */
export function formCell(user: User, entity: Entity, field: Field) {
  // The names with an underscore are taken out only to keep them from `cell`, which goes into the
  // answer whole. A property added to Field is sent along too unless it is named here.
  const {
    options: _options, choices: _choices, clerk: _clerk, readOnly: _readOnly, relates: _relates, signsIn: _signsIn, code: _code,
    prefix: _prefix, only, script, ...cell
  } = field
  const target = field.to ? entityNamed(field.to) : undefined
  // Creating needs only the right to write the field; updating needs the right to update the
  // entity as well.
  const writable = writes(user, field)
  return {
    ...cell,
    entity: entity.name,
    readable: reads(user, field),
    canCreate: writable,
    canUpdate: writable && rightsOn(user, entity).may.includes('update'),
    ...target && { nameField: target.nameField, showFields: pickerFields(target) },
    ...only && { referenceFilterCondition: { type: 'AND' as const, filters: filtersOf(only), children: [] } },
    ...script && { dynamicScript: `${entity.name}.${field.name}` },
  }
}

/**
 * A section stays even when no field in it can be reached, with no rows. lineArea counts on that
 * when it takes the first one.
 */
const areas = (user: User, entity: Entity, form = entity.form): LayoutArea[] =>
  Object.entries(form).map(([title, fields], index) => ({
    id: `${entity.name}-${index}`,
    title,
    isSpread: title === madeLater ? 'true' : 'false',
    packUpDetail: Boolean(entity.lines),
    rows: rowsOf(fields.filter(field => reaches(user, field)).map(field => formCell(user, entity, field))),
  }))

/**
 * Serves as title and as mark: areas compares each title with it to set `isSpread`.
 */
const madeLater = '自动生成'

/** The form of a new record begins with what is typed; what only the server gives is out of the way. */
function newForm(user: User, { form: { 系统信息: system = [], ...form } }: Entity): Entity['form'] {
  // The system fields move to the end of the first section, and their own section is gone.
  const [first = ''] = Object.keys(form)
  const all = { ...form, [first]: [...form[first] ?? [], ...system] }
  const sections = Object.entries(all).map(([title, fields]) => [title, fields.filter(field => writes(user, field))] as const)
  // Fields that can be read but not written are gathered from all sections; those that can be
  // neither read nor written drop out of the form.
  const later = Object.values(all).flat().filter(field => reads(user, field) && !writes(user, field))
  // The gathered section comes last, and sections left without fields are dropped.
  return Object.fromEntries([...sections, [madeLater, later] as const].filter(([, fields]) => fields.length))
}

type WideCell = LayoutCell & Pick<Field, 'wide'>

const wideTypes = new Set(['textarea', 'location', 'docComponent', 'picture', 'attachment'])
/**
 * A field is wide by its own flag or by its type.
 */
const isWide = ({ wide, type }: WideCell) => wide || wideTypes.has(type)

/** Two short fields share a row, as on the desktop. */
function rowsOf(cells: WideCell[]): LayoutArea['rows'] {
  // Cells keep their order, so a wide one breaks a pair: short, short, wide, short gives rows of
  // 2, 1 and 1, and a further short cell would join the last row.
  const rows: LayoutArea['rows'] = []
  for (const cell of cells) {
    const last = rows.at(-1)?.cells
    if (last?.length === 1 && !isWide(last[0]!) && !isWide(cell)) last.push(cell)
    else rows.push({ cells: [cell] })
  }
  return rows
}

/**
 * A field without a default value has `N` on each of its options.
 */
export const pickLists = (entity: Entity) => [...entity.fields.values()].filter(({ options }) => options).map(field => ({
  fieldName: field.name,
  options: field.options!.map(({ value, label, color }) =>
    ({ value, lable: label, color, isDefault: value === field.defaultValue ? 'Y' : 'N' })),
}))

const multiLists = (entity: Entity) => [...entity.fields.values()].filter(({ choices }) => choices).map(field =>
  ({ fieldName: field.name, options: field.choices!.join(','), defaultValue: field.defaultValue ?? '' }))

/**
 * The short layout is offered only where the entity has a `shortForm`; formLayout accepts no ids
 * but these.
 */
export const layoutsOf = (entity: Entity): FormLayout[] => [
  { id: layoutIdOf(entity), name: '默认布局' },
  ...entity.shortForm ? [{ id: `short-${entity.name}`, name: '快速录入' }] : [],
]

export function formLayout(user: User, entity: Entity, layoutId = layoutIdOf(entity), isNew = false): EntityLayout {
  if (!layoutsOf(entity).some(({ id }) => id === layoutId)) throw new Refusal(`${entity.label}没有布局 ${layoutId}`)
  // After the check above, an id other than the default can only be the short one, so `shortForm`
  // is there to be asserted. The short form also takes precedence over `isNew`.
  const isShort = layoutId !== layoutIdOf(entity)
  // Undefined for an entity without lines, and the answer then has no detail keys at all.
  const lines = entity.lines && entityNamed(entity.lines.entity)
  return {
    layoutId,
    areas: areas(user, entity, isShort ? { 基本信息: fieldsIn(user, entity, entity.shortForm!) } : isNew ? newForm(user, entity) : entity.form),
    pickList: pickLists(entity),
    multi: multiLists(entity),
    OAType: 'Activity',
    ...lines && {
      detailLayoutId: layoutIdOf(lines),
      hasDetail: {
        detailEntityName: lines.name,
        detailEntityLabel: lines.label,
        detailLayout: [lineArea(user, entity, lines)],
        detailPickList: pickLists(lines),
        detailMulti: multiLists(lines),
        detailInfoAreas: [{ ...lineArea(user, entity, lines), useEmptyJudgment: 'true', useDeleteTips: 'true' }],
      },
    },
  }
}

/** A form of some fields alone. */
export const shortLayout = (user: User, entity: Entity, title: string, names: string) => ({
  layout: areas(user, entity, { [title]: fieldsIn(user, entity, names, reaches) }),
  pickList: pickLists(entity),
  multi: multiLists(entity),
  OAType: 'Activity',
})

/** For workflow steps, which have no rules: fields that a rule hides at times are not among them. */
export function lineLayout(user: User, entity: Entity) {
  // The entity must have lines; callers have to make sure of that.
  const lines = entityNamed(entity.lines!.entity)
  // A rule that hides nothing yields an empty name here, which does no harm as it only filters by
  // name.
  const hidden = (lines.rules ?? []).flatMap(({ hide = '' }) => hide.split(' '))
  const area = lineArea(user, entity, lines)
  // The rows are flattened and paired anew, since taking a cell out of a pair would leave a gap.
  const cells = area.rows.flatMap(row => row.cells).filter(({ name }) => !hidden.includes(name))
  return { area: { ...area, rows: rowsOf(cells) }, pickList: pickLists(lines), multi: multiLists(lines) }
}

/** Lines show neither their document nor the system fields. */
function lineArea(user: User, { lines }: Entity, entity: Entity) {
  // Only the first section of the line's form is used; what stands in later sections does not
  // appear.
  const [area] = areas(user, entity)
  const cells = area!.rows.flatMap(row => row.cells).filter(({ name }) => name !== lines!.reference)
  return { ...area!, rows: rowsOf(cells) }
}

const layoutIdOf = (entity: Entity) => `layout-${entity.name}`

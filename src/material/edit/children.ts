/*
 * Edits what containers hold: child materials and their order, totals and column settings of sub
 * forms, columns of grids, link conditions and field mappings. Order lives in the `sortindex` of
 * each child; `shift` rewrites those numbers and sorts by them, and `renumber` closes gaps
 * afterwards. A grid keeps its children in one flat list while its columns name them by gid, so
 * work on a column has to bring the two together. Changes are made in place, and many functions
 * report refusals as results, while some simply ignore an unknown index or gid.
 */
import { collectItem, columnWidth, fixedColumn, gridColumn } from '../containers.ts'
import type { Held } from '../fields.ts'
import type { FormLayout, Material, MaterialOf } from '../materials.ts'
import { linkCondition, mappingItem } from '../parts.ts'
import { type LayoutResult, setData, setMsg } from '../result.ts'
import { done, move } from './values.ts'

type Group = MaterialOf<'ConfigSection' | 'ConfigTabbar'>
type SubForm = MaterialOf<'ConfigSubForm'>
type Grid = MaterialOf<'ConfigGridContainer'>
type Container = FormLayout | Group | SubForm | Grid

/**
 * The form layout keeps its children under `form`, the other containers under `children`.
 */
const inside = (container: Container) => 'form' in container ? container.form : container.children

/** No tab and no column of a grid learns of the child. */
export const addChildren = (container: Container, material: Material) =>
  void inside(container).push(material)

export function delChildren({ children }: Group | SubForm | Grid, gid: string) {
  const index = children.findIndex(child => child.gid === gid)
  if (index >= 0) children.splice(index, 1)
}

export const autoSortChildren = (container: FormLayout | Group) => renumber(inside(container))

const renumber = (list: Material[]) => list.forEach((child, index) => { child.sortindex = index })
/**
 * A child without a number counts as -1, which sorts it before the numbered ones.
 */
const place = (child: Material) => child.sortindex ?? -1
const byPlace = (one: Material, other: Material) => place(one) - place(other)

/**
 * Moves one child and shifts those between by one. With places 0 1 2, moving from 2 to 0 gives the
 * last child 0 and raises the others to 1 and 2. `from` and `to` are positions in the list but are
 * written as places, so the two should agree beforehand.
 */
function shift(list: Material[], from: number, to: number) {
  const [first, last, step] = to < from ? [to, from, 1] : [from, to, -1]
  list.forEach((child, index) => {
    if (index === from) child.sortindex = to
    else if (index >= first && index <= last) child.sortindex = place(child) + step
  })
  // Sorting must wait until all numbers are set, because the loop relies on the old positions. It
  // reorders the array itself.
  list.sort(byPlace)
}

/** Moves a child among its siblings; in a grid among those of one column. */
export function sortChildrenIndex(container: Container, from: number, to: number, column = -1) {
  // A grid is handled first because its children are ordered per column, not across the whole
  // list.
  if (container.type === 'ConfigGridContainer') return sortInColumn(container, from, to, column)
  if (container.type === 'ConfigContainerForm' && from === to) return
  shift(inside(container), from, to)
  // Renumbering turns a target past the end into the last place: moving 0 to 9 among three ends at
  // 2. A sub form keeps the numbers just as `shift` left them.
  if (container.type !== 'ConfigSubForm') renumber(inside(container))
}

function sortInColumn({ grid, children }: Grid, from: number, to: number, column: number) {
  // Without a matching column, as with the default of -1, the list is empty and nothing changes.
  const gids = grid.columns[column]?.childids ?? []
  // `filter` makes a new array, so the sorting here leaves the order of `children` alone; only
  // `sortindex` carries the result.
  const list = children.filter(({ gid }) => gids.includes(gid)).sort(byPlace)
  // One that has no place yet counts as the last.
  if (list[0] && place(list[0]) === -1) list.push(list.shift()!)
  shift(list, from, to)
  renumber(list)
}

/** A total below the lines. */
export const addCollect = ({ collect }: SubForm, item: Partial<Held<typeof collectItem>>) =>
  void collect.push(collectItem.read(item))

export function delCollect({ collect }: SubForm, index: number) {
  if (index in collect) collect.splice(index, 1)
}

export const sortCollectIndex = ({ collect }: SubForm, from: number, to: number) => move(collect, from, to)

type ColumnWidth = Held<typeof columnWidth>
type FixedColumn = Held<typeof fixedColumn>

export const addListMinWidth = ({ childcss }: SubForm, width: Partial<ColumnWidth>) =>
  void childcss.list_minwidth.push(columnWidth.read(width))

export const addListFixedColumn = ({ childcss }: SubForm, column: Partial<FixedColumn>) =>
  void childcss.list_fixedcolumn.push(fixedColumn.read(column))

export function setComponentId(setting: ColumnWidth | FixedColumn, value: string): LayoutResult {
  if (!value) return setMsg(`${'place' in setting ? 'setplace' : 'setType'} fail: param of value error ${value}`)
  setting.componentid = typeof value === 'string' ? value : ''
  return done()
}

/**
 * A width is filled in a fixed order: component id first, then the type, then the custom value.
 * Each setter refuses while the one before it is empty.
 */
export function setType(width: ColumnWidth, value: ColumnWidth['type']): LayoutResult {
  if (!width.componentid) return setMsg('setType fail: this.componentid is empty')
  if (!value) return setMsg(`setType fail: param of value error ${value}`)
  if (!['custompx', 'custompc'].includes(value)) return setMsg(`setPlace fail: param of value error ${value}`)
  width.type = value
  return done()
}

export function setCustomValue(width: ColumnWidth, value: string): LayoutResult {
  if (!width.componentid) return setMsg('setCustomValue fail: this.componentid is empty')
  if (!width.type) return setMsg('setCustomValue fail: this.type is empty')
  if (!value) return setMsg(`setCustomValue fail: param of value error ${value}`)
  width.customvalue = value
  return done()
}

export function setPlace(column: FixedColumn, value: FixedColumn['place']): LayoutResult {
  if (!column.componentid) return setMsg('setPlace fail: this.componentid is empty')
  if (!['left', 'right'].includes(value)) return setMsg(`setPlace fail: param of value error ${value}`)
  column.place = value
  return done()
}

type GridSetting = Grid['grid']

/**
 * The type check matters because `in` alone would also accept names such as "length". Negative,
 * fractional and too large indexes fail the second test.
 */
const names = (list: unknown[], index: number) => typeof index === 'number' && index in list

export function addColumn({ columns }: GridSetting, index: number, span: number): LayoutResult {
  // An index equal to the length is allowed and appends the column; with a smaller one the new
  // column goes before the present one.
  if (index !== columns.length && !names(columns, index)) return setMsg('addColumn fail: param of addIndex error')
  columns.splice(index, 0, gridColumn.read({ column: span }))
  return done()
}

/** The two columns exchange their places. */
export function sortColumn({ columns }: GridSetting, current: number, other: number): LayoutResult {
  if (!names(columns, current)) return setMsg('sortColumn fail: param of curIndex error')
  if (!names(columns, other)) return setMsg('sortColumn fail: param of newIndex error')
  if (current === other) return setMsg('sortColumn fail: the same of value')
  ;[columns[current], columns[other]] = [columns[other]!, columns[current]!]
  return done()
}

export function addChildId({ columns }: GridSetting, index: number, gid: string): LayoutResult {
  if (!names(columns, index)) return setMsg('addChildId fail: param of addIndex error')
  if (!gid || typeof gid !== 'string') return setMsg('addChildId fail: param of childId error')
  // The gid is not compared with the children of the grid; `delGridColumn` later reports those
  // that have no material.
  columns[index]!.childids.push(gid)
  return done()
}

export function upColumnColumn({ columns }: GridSetting, index: number, span: number): LayoutResult {
  if (!names(columns, index)) return setMsg('upColumnColumn fail: param of upIndex error')
  // The comparison also refuses NaN, while a span of 0 is accepted.
  if (!(typeof span === 'number' && span >= 0)) return setMsg('upColumnColumn fail: param of num error')
  columns[index]!.column = span
  return done()
}

/** Removes the column with all that stands in it. */
export function delGridColumn(container: Grid, index: number): LayoutResult {
  const { grid: { columns }, children } = container
  if (!names(columns, index)) return setMsg('delColumn fail: param of delIndex error')
  const [{ childids }] = columns.splice(index, 1) as [GridSetting['columns'][number]]
  // Must be worked out before the loop below: once the children are removed, every gid of the
  // column would look lost.
  const lost = childids.filter(gid => !children.some(child => child.gid === gid))
  for (const gid of childids) delChildren(container, gid)
  // Still a success when gids are lost, since the column itself is gone; the message then lists
  // the gids that matched no child.
  return setData({}, lost.length ? `部分组件删除失败: ${lost.join(',')}` : '')
}

type LinkData = { conditions: Held<typeof linkCondition>[] }

/** For the linked data of a field and for the linked form of lines. */
export const addCondition = ({ conditions }: LinkData, componentid: string, entityfield: string) =>
  void conditions.push(linkCondition.read({ componentid, entityfield }))

export function delCondition({ conditions }: LinkData, index: number) {
  // An unknown index is passed over in silence here, whereas `delMapping` answers it with a
  // failure.
  if (index in conditions) conditions.splice(index, 1)
}

type BizEq = MaterialOf<'ConfigBizEq'>

/** Pairs a field of the business registry with a material of the form. */
export function addMapping({ mapping }: BizEq, use: boolean, bizfield: string, componentid: string): LayoutResult {
  // Only the types are checked, so empty names are accepted and a pair can be completed later.
  if (typeof use !== 'boolean') return setMsg(`Error addMapping: typeof param[use] error ${use}`)
  if (typeof bizfield !== 'string') return setMsg(`Error addMapping: typeof param[bizfield] error ${bizfield}`)
  if (typeof componentid !== 'string') return setMsg(`Error addMapping: typeof param[componentid] error ${componentid}`)
  mapping.push(mappingItem.read({ use, bizfield, componentid }))
  return done()
}

export function delMapping({ mapping }: BizEq, index: number): LayoutResult {
  if (!names(mapping, index)) return setMsg(`Error delMapping: typeof param[index] error ${index}`)
  mapping.splice(index, 1)
  return done()
}

/*
 * Edits what charts and tables hold: lists of fields, statistics, value formats and the choice of
 * data sources. Objects made by `listing`, `sortable` and `typed` keep no state; each call
 * receives the holder of the list and changes that list in place, building new entries from the
 * defaults of the item kind. The remaining functions set parts of a single item or of the data
 * source, with their checks placed before the first write, so a refused call leaves the object as
 * it was.
 */
import {
  bizStyle, categoryItem, columnStyle, compareItem, cubeRelate, funnelItem, indicatorItem, measureItem, pivotRow, pivotValue,
  replaces, seriesItem, type sorts, statsItem, tableColumn,
} from '../charts.ts'
import { type Field, type Held, isRecord, list, type Plain, text } from '../fields.ts'
import { fieldItem } from '../parts.ts'
import { type LayoutResult, setData, setMsg } from '../result.ts'
import { done, move } from './values.ts'

// Lists of fields. A field is named with its data source: "ds-order.total".

type Item = { field: string }
type Listing<T> = { list: T[] }

const isText = (value: unknown) => typeof value === 'string'

/**
 * Builds the list operations for one kind of item. Adding does not look for duplicates; deleting
 * and finding take the first entry with the field.
 */
const listing = <T extends Item>(item: Field<T>) => ({
  addField({ list }: Listing<T>, field: string): LayoutResult {
    // The dot parts data source and field, so "ds.total" passes and "total" is refused.
    if (!isText(field) || !field.includes('.')) return setMsg('typeof param[field] error')
    // `field` stands after the spread, since the fresh item brings a `field` of its own that would
    // otherwise win.
    list.push({ ...item.fresh(), field })
    return done()
  },
  delField({ list }: Listing<T>, field: string): LayoutResult {
    if (!isText(field)) return setMsg('typeof param[field] error')
    const index = list.findIndex(each => each.field === field)
    if (index < 0) return setMsg(`cannot found item by field ${field}`)
    list.splice(index, 1)
    return done()
  },
  /** The item itself: who changes it changes the list. */
  getItemInfo({ list }: Listing<T>, field: string): LayoutResult<T> {
    if (!field) return setMsg(`typeof param[field] error ${field}`)
    const found = list.find(each => each.field === field)
    return found ? setData(found) : setMsg(`cannot found itemInfo by field ${field}`)
  },
})

const sortable = <T extends Item>(item: Field<T>) => ({
  ...listing(item),
  sortField: ({ list }: Listing<T>, from: number, to: number) => move(list, from, to),
})

/** Each of their fields says what is done with it. */
const typed = <T extends Item & { type: string }>(item: Field<T>) => ({
  ...sortable(item),
  // Replaces the `addField` that the spread brings in: here an entry also needs a non-empty type.
  addField(holder: Listing<T>, field: string, type: string): LayoutResult {
    if (!isText(field) || !field.includes('.')) return setMsg('typeof param[field] error')
    if (!type || !isText(type)) return setMsg('typeof param[type] error')
    holder.list.push({ ...item.fresh(), field, type })
    return done()
  },
})

export const categoryAxis = sortable(categoryItem)
/** Of bar and line charts. */
export const seriesList = sortable(seriesItem)
export const funnelSeries = listing(funnelItem)
/** Of pie and gauge charts. */
export const measures = listing(measureItem)
export const indicatorList = sortable(indicatorItem)
export const compareList = sortable(compareItem)
export const columnList = sortable(tableColumn)
export const statsList = typed(statsItem)
export const sortCombi = typed(fieldItem)
export const pivotValues = listing(pivotValue)

/**
 * A pivot layout keeps its rows under `row`, not `list`. The wrapper object made in each call
 * holds the same array, so changes reach the layout.
 */
const rows = listing(pivotRow)
type PivotLayout = { row: Held<typeof pivotRow>[] }

export const addRow = ({ row }: PivotLayout, field: string) => rows.addField({ list: row }, field)
export const delRow = ({ row }: PivotLayout, field: string) => rows.delField({ list: row }, field)

// What is done with a field; single values are changed by `setValue`

/** A statistic has a kind as soon as it has a field. */
export function setStatsField(item: Held<typeof statsItem>, field: string, type: string): LayoutResult | void {
  if (!isText(field)) return setMsg('typeof param[field] error')
  // An empty field may come with an empty type, which clears the statistic; a field without a type
  // is refused.
  if (!isText(type) || (field && !type)) return setMsg('typeof param[type] error')
  Object.assign(item, { field, type })
}

export function setCalculateSort({ calculate }: { calculate: { sorts: Held<typeof sorts> } }, type: string, field: string) {
  if (!isText(type)) return setMsg('typeof param[type] error')
  if (!isText(field)) return setMsg('typeof param[field] error')
  // The sort setting is replaced as a whole, so both values have to be given even if only one
  // changes.
  calculate.sorts = { type, field }
  return done()
}

/** `aggregate` is a text, `isgroup` and `isstats` are switches. */
export function setCalculate<K extends 'aggregate' | 'isgroup' | 'isstats'>(
  { calculate }: { calculate: Record<K, string | boolean> }, key: K, value: string | boolean,
): LayoutResult {
  // The expected type hangs on the key: `aggregate` with true is refused, and so is `isgroup` with
  // "true".
  if (typeof value !== (key === 'aggregate' ? 'string' : 'boolean')) return setMsg('typeof param[value] error')
  calculate[key] = value
  return done()
}

/**
 * Does not merge: the style is read anew from what is given, and settings of the earlier column
 * style are not carried over.
 */
export const setColumn = (item: Held<typeof tableColumn>, style: Partial<Held<typeof columnStyle>>) =>
  void (item.column = columnStyle.read(style))

export function setBizStyle(item: { bizstyle: Held<typeof bizStyle>[] }, styles: Partial<Held<typeof bizStyle>>[]) {
  // Anything but an array leaves the present styles untouched, without a message.
  if (Array.isArray(styles)) item.bizstyle = list(bizStyle).read(styles)
}

// Formats

const settings: Record<string, string[]> = {
  '': [],
  'numerical': ['decimal', 'unit', 'thousand'],
  'percent': ['decimal'],
  'strings': ['template'],
  'time': ['timemode'],
}

/** Sets the kind of a format with its values and puts the others back. A format knows the kinds that it has keys for. */
export function setByType(format: { type: string; decimal: number }, type: string, ...values: unknown[]): LayoutResult {
  if (!isText(type)) return setMsg(`typeof param[type] error ${type}`)
  // The order of the names in `settings` is the order in which the values are passed. Only own
  // keys count, so a type such as "constructor" is not found through the prototype.
  const keys = Object.hasOwn(settings, type) ? settings[type]! : ['']
  // `thousand` is optional: a format without that key still accepts "numerical", and the value
  // passed for it is dropped, because the loop below visits only keys the format has.
  if (!keys.every(key => key in format || key === 'thousand')) return setMsg(`typeof type not match ${type}`)
  const empty = { string: '', number: 0, boolean: false } as Plain
  const record = format as Plain
  for (const key of Object.keys(record)) {
    const kind = typeof record[key]
    // For a key outside the kind `indexOf` gives -1, so the value is undefined and the key is
    // emptied. With "time" and "yyyy", `timemode` gets "yyyy" while `decimal` goes back to 0. A
    // value of the wrong type is also replaced by the empty one.
    const value = values[keys.indexOf(key)]
    record[key] = typeof value === kind ? value : empty[kind]
  }
  // Has to follow the loop, which empties `type` along with the other keys.
  format.type = type
  return done()
}

type Dressed = { prefix_str: string; suffix_str: string; replaces: Held<typeof replaces> }

export const setThose = (format: Dressed, prefix: string, suffix: string) =>
  void Object.assign(format, { prefix_str: text().read(prefix), suffix_str: text().read(suffix) })

/** What is shown in place of empty values. */
export const setReplaces = (format: Dressed, types: string[], str: string) =>
  void (format.replaces = replaces.read({ types, str }))

// Data sources of charts and tables

type Relation = Held<typeof cubeRelate>
type Cube = { datasourcetype: string; datasource: string[]; datasource_relate: Relation }

export function setCube(cube: Cube, type: 'single' | 'multi', names: string[], relation?: Relation): LayoutResult {
  if (!isText(type)) return setMsg('typeof param[datasourcetype] error')
  if (!Array.isArray(names)) return setMsg('typeof param[datasource] error')
  if (type !== 'single' && type !== 'multi') return setMsg('typeof param[datasourcetype] not match')
  if (type === 'multi') {
    // At least one name is demanded only for "multi"; "single" accepts an empty list.
    if (!names.length) return setMsg('typeof param[datasource] error length < 1')
    if (!isRecord(relation)) return setMsg('typeof param[datasource_relate] error')
    if (!isText(relation.type) || !Array.isArray(relation.relatefields)) {
      return setMsg('typeof param[datasource_relate] keyPath error')
    }
  }
  // A relation handed over with "single" is ignored, and an earlier one is overwritten by the
  // empty default.
  const related = cubeRelate.read(type === 'multi' ? relation : {})
  // Links lacking one of their three names are dropped silently, so fewer may be stored than were
  // given.
  const relatefields = related.relatefields.filter(each => each.mainfield && each.relatedatasource && each.relatefield)
  // The names are copied, so later changes to the caller's array do not reach the data source.
  Object.assign(cube, { datasourcetype: type, datasource: [...names], datasource_relate: { ...related, relatefields } })
  return done()
}

/**
 * Gives a tuple, or a failure result for an unknown type, so callers must tell the two apart. The
 * third entry is false unless the type is "multi"; the lists are the stored ones, not copies.
 */
export function getCube({ datasourcetype, datasource, datasource_relate }: Cube) {
  if (!['', 'single', 'multi'].includes(datasourcetype)) return setMsg(`typeof datasourcetype not match ${datasourcetype}`)
  return [datasourcetype, datasource, datasourcetype === 'multi' && datasource_relate] as const
}

/*
 * Works out the figures of boards and charts: a count or a sum over the records that a user can
 * see, for charts also in groups by value or period. runNumber and runChart both take their
 * records from recordsOf, which applies the conditions of the analysis and of the question, and
 * pass them to figureOf. conditionOf goes the other way, from the name of a point to a condition,
 * by grouping records again with groupOf. The names that groupOf gives must therefore be the same
 * on both ways.
 */
import { type FilterCondition, type FilterGroup, quoteLiteral } from '../../src/core/condition.ts'
import { Refusal } from '../call.ts'
import type { Analysis } from '../organisation/analyses.ts'
import type { User } from '../organisation/people.ts'
import { asMoney } from './figures.ts'
import type { Entity, Field } from './model.ts'
import { filterTest } from './query.ts'
import { shown } from './records.ts'
import { fieldFinder, openEntity, visibleRecords } from './rights.ts'
import { endOf, startOf, stored, type Values } from './values.ts'

/** What a user asks of an analysis beyond its definition. */
export interface Question {
  /** The field to sum up, of those that the analysis offers. */
  measure?: string
  /** How dates are grouped. */
  period?: string
  /** Narrows the records further. */
  filter?: Partial<FilterGroup>
  /** The record that a board is about, by the name of its entity. */
  about?: Record<string, string>
}

/** Records with the same value, or of the same period. */
interface Group { key: string; name: string; condition: string }

/**
 * `from` and `to` may be cut short, as '2024-05' for a month; groupOf completes them with startOf
 * and endOf.
 */
type Range = [name: string, from: string, to: string]

const periods: Record<string, (day: string) => Range> = {
  day: day => [day, day, day],
  week(day) {
    const [year, month, date] = day.split('-').map(Number) as [number, number, number]
    // getDay counts from Sunday as 0, so this takes off the days since Monday. Wednesday
    // 2024-05-01 gives (3 + 6) % 7 = 2, and `monday` becomes -1.
    const monday = date - (new Date(year, month - 1, date).getDay() + 6) % 7
    // Date carries days outside the month over: day -1 of May 2024 is 29 April, and -1 + 6 = 5 is
    // 5 May.
    const [from, to] = [monday, monday + 6].map(each => stored(new Date(year, month - 1, each), 3)) as [string, string]
    return [`${from.slice(5)}起`, from, to]
  },
  month: day => [day.slice(0, 7), day.slice(0, 7), day.slice(0, 7)],
  quarter(day) {
    // May gives ceil(5 / 3) = 2, so the quarter runs from month 2 * 3 - 2 = 4 to month 6 and is
    // called '2024 Q2'.
    const quarter = Math.ceil(Number(day.slice(5, 7)) / 3)
    const month = (number: number) => `${day.slice(0, 4)}-${String(number).padStart(2, '0')}`
    return [`${day.slice(0, 4)} Q${quarter}`, month(quarter * 3 - 2), month(quarter * 3)]
  },
  year: day => [day.slice(0, 4), day.slice(0, 4), day.slice(0, 4)],
}

/**
 * Holds for 'datetime' as well as 'date'.
 */
const isDate = ({ type }: Field) => type.startsWith('date')

/**
 * Takes the field's value out of the record, '' if it is missing. `period` matters only for dates;
 * other values are grouped as they are stored, under the text that is shown for them.
 */
export function groupOf(oid: string, field: Field, { [field.name]: value = '' }: Values, period = 'month'): Group {
  if (!isDate(field)) return { key: value, name: shown(oid, field, value), condition: `${field.name} = ${quoteLiteral(value)}` }
  // Cuts off a time, so that '2024-05-01 08:30' falls on its day.
  const [name, from, to] = periods[period]!(value.slice(0, 10))
  // The start of the period is the key, so that sorting by key puts the groups in order of time.
  return { key: from, name, condition: `${field.name} >= ${quoteLiteral(startOf(from))} AND ${field.name} <= ${quoteLiteral(endOf(to))}` }
}

/** The conditions of an analysis; the one on the record that a board is about has no value yet. */
const conditionsOf = ({ filters = [] }: Analysis) =>
  filters.map(([fieldName, operator, value]) => ({ fieldName, operator, value }) as FilterCondition)

function recordsOf(user: User, entity: Entity, analysis: Analysis, { filter = {}, about = {} }: Question): Values[] {
  const find = fieldFinder(user, entity)
  // Who names no record is told about all of them.
  const conditions = conditionsOf(analysis)
    .map(condition => condition.value ? condition : { ...condition, value: about[find(condition.fieldName).to!] ?? '' })
    .filter(({ value }) => value)
  // The two groups are tested apart and both must hold, so a question can only narrow what the
  // analysis selects, however its own filter is joined.
  const tests = [{ filters: conditions }, filter].map(group => filterTest(group, user.oid, find))
  return visibleRecords(user, entity).filter(record => tests.every(test => test(record)))
}

/** The number of records, or the sum of a field, also as a share of another. */
function figureOf(records: readonly Values[], { sums, of }: Analysis, measure = sums?.[0]): string {
  // Empty and missing values count as 0; a missing one would otherwise turn the whole sum into
  // NaN.
  const sum = (field: string) => records.reduce((total, record) => total + Number(record[field] || 0), 0)
  if (!measure) return String(records.length)
  // A share is a percentage: 30 of 120 gives 30 / 120 * 100 = 25. When the sum to divide by is 0,
  // 1 takes its place and avoids a division by zero.
  return asMoney(of ? sum(measure) / (sum(of) || 1) * 100 : sum(measure))
}

/**
 * Tells where a figure comes from. The filter has the analysis's own conditions only, not those
 * that the question added.
 */
const sourceOf = (entity: Entity, analysis: Analysis) => ({
  sourceEntity: entity.name,
  sourceEntityName: entity.label,
  filter: JSON.stringify({ type: 'AND', filters: conditionsOf(analysis), children: [] }),
})

export function runNumber(user: User, analysis: Analysis, question: Question) {
  const entity = openEntity(user, analysis.entity)
  return { result: figureOf(recordsOf(user, entity, analysis, question), analysis), ...sourceOf(entity, analysis) }
}

export function runChart(user: User, analysis: Analysis, question: Question) {
  const { name, type, by, series, sums = [], most = 50 } = analysis
  const { measure, period } = question
  if (measure && !sums.includes(measure)) throw new Refusal(`${name}没有指标 ${measure}`)
  const entity = openEntity(user, analysis.entity)
  const field = by ? entity.fields.get(by) : undefined
  const records = recordsOf(user, entity, analysis, question)
  // Records without a value in the field are left out, since groupOf could not assign an empty
  // date to a period. Without a field, all records form one group under the name of the analysis.
  const groups = field
    ? groupRecords(records.filter(record => record[field.name]), record => groupOf(user.oid, field, record, period))
    : [{ key: '', name, records }]
  const rows = groups.map(group => ({ ...group, value: figureOf(group.records, analysis, measure) }))
  // A ranking keeps the largest values. Other charts keep the end of the sorted groups, which for
  // dates is the latest: of 60 months with a limit of 50, the first 10 drop out.
  const shownRows = type === 'ORDER' ? rows.toSorted((a, b) => Number(b.value) - Number(a.value)).slice(0, most) : rows.slice(-most)

  return {
    type,
    sName: name,
    level: series ? 'twoLevelSortGroup' : '',
    aggregator: sums.length ? 'sum' : 'count',
    dimension: field && isDate(field) ? `${field.name}$$${period ?? 'month'}` : undefined,
    measureArray: sums.length > 1 ? sums.map(id => ({ id, name: entity.fields.get(id)!.label })) : undefined,
    result: shownRows.flatMap(row => !series
      ? { name: row.name, value: row.value, group: '' }
      : groupRecords(row.records, record => groupOf(user.oid, entity.fields.get(series)!, record))
        .map(part => ({ name: row.name, value: figureOf(part.records, analysis, measure), group: part.name }))),
    ...sourceOf(entity, analysis),
  }
}

/**
 * Collects records under the key of their group; the name comes from the first record with that
 * key.
 */
export function groupRecords(records: readonly Values[], groupOfRecord: (record: Values) => Group) {
  const groups = new Map<string, { key: string; name: string; records: Values[] }>()
  for (const record of records) {
    const { key, name } = groupOfRecord(record)
    const group = groups.get(key) ?? { key, name, records: [] }
    group.records.push(record)
    groups.set(key, group)
  }
  // Numeric comparison puts '2' before '10', which plain text order would not.
  return [...groups.values()].toSorted((a, b) => a.key.localeCompare(b.key, 'en', { numeric: true }))
}

/** The condition that leads to the records behind a point: its name tells the group, and of dates also the period. */
export function conditionOf(user: User, analysis: Analysis, name: string): string {
  const entity = openEntity(user, analysis.entity)
  const field = entity.fields.get(analysis.by ?? '')
  if (!field) return ''
  // Leaves out records without a value, as runChart does before it groups.
  const records = visibleRecords(user, entity).filter(record => record[field.name])
  for (const period of isDate(field) ? Object.keys(periods) : ['']) {
    // The name does not say which period it was made with, so each is tried in turn: '2024-05'
    // matches no day or week and is found as a month. For other fields the period is '' and
    // groupOf ignores it.
    const found = records.map(record => groupOf(user.oid, field, record, period)).find(group => group.name === name)
    if (found) return found.condition
  }
  // No visible record belongs to a group of that name, so there is no condition to give.
  return ''
}

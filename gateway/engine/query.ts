import { type FilterCondition, type FilterGroup, parseCondition } from '../../src/core/condition.ts'
import { Refusal } from '../call.ts'
import { entityNamed } from '../entities/index.ts'
import type { Entity, Field } from './model.ts'
import { shown, tableOf } from './records.ts'
import { periodOf, startOf, type Values } from './values.ts'

export type Test = (values: Values) => boolean

/** Finds the field of a condition or a sort order; refuses those that the asking user may not use. */
export type FieldFinder = (name: string) => Field

const numeric = new Set(['int', 'decimal', 'money', 'percent'])
const listed = new Set(['picklist', 'multi', 'reference', 'referencelist', 'applyUser'])

/** What filter groups may use; condition texts know more. */
const filterOperators = new Set(['=', '<>', '>=', '<=', 'cl', 'ANALYSIS_CURRENT_RECORD'])

/** A group as it arrives: what is empty in it may be null or missing. */
type SentGroup = { [Part in keyof FilterGroup]?: FilterGroup[Part] | null }
interface Group extends FilterGroup { children: Group[] }

/** Turns a filter group, as lists send it, into a test of records. */
export function filterTest(sent: SentGroup, oid: string, find: FieldFinder): Test {
  const group = whole(sent)
  checkOperators(group)
  return groupTest(group, oid, find)
}

const whole = ({ type, filters, children, analysisFilters }: SentGroup): Group =>
  ({ type: type ?? 'AND', filters: filters ?? [], children: (children ?? []).map(whole), analysisFilters })

/** Does the same with a condition text. */
export function criteriaTest(text: string, oid: string, find: FieldFinder): Test {
  try {
    return groupTest(taken(whole(parseCondition(text).condition)), oid, find)
  } catch (error) {
    throw error instanceof SyntaxError ? new Refusal(error.message) : error
  }
}

/** Unlike groups, texts know no periods by name, and a day in them is its midnight. */
function taken({ filters, children, ...group }: Group): Group {
  const unknown = filters.find(({ value }) => periodOf(value))
  if (unknown) throw new Refusal(`条件文本不支持占位符 ${unknown.value}`)
  const isDay = ({ operator, value }: FilterCondition) => operator in orders && /^\d{4}-\d\d-\d\d$/.test(value)
  return {
    ...group,
    filters: filters.map(condition => isDay(condition) ? { ...condition, value: startOf(condition.value) } : condition),
    children: children.map(taken),
  }
}

function checkOperators({ filters, children }: Group) {
  const unknown = filters.find(({ operator }) => !filterOperators.has(operator))
  if (unknown) throw new Refusal(`不支持的操作符 ${unknown.operator}`)
  children.forEach(checkOperators)
}

function groupTest({ type, filters, children, analysisFilters }: Group, oid: string, find: FieldFinder): Test {
  if (type !== 'AND' && type !== 'OR') throw new Refusal(`不支持的条件组合 ${type}`)
  const tests = [
    ...filters.map(condition => conditionTest(condition, oid, find)),
    ...children.map(child => groupTest(child, oid, find)),
  ]
  const narrower = analysisFilters ? criteriaTest(String(analysisFilters), oid, find) : () => true
  if (type === 'OR' && tests.length) return values => narrower(values) && tests.some(test => test(values))
  return values => narrower(values) && tests.every(test => test(values))
}

function conditionTest({ fieldName, operator, value }: FilterCondition, oid: string, find: FieldFinder): Test {
  const field = find(fieldName.replace(/^&/, ''))
  const wanted = withBranch(oid, field, String(value ?? ''))
  const read = (values: Values) => values[field.name] ?? ''
  if (operator === 'cl') {
    const part = wanted.toLowerCase()
    return values => shown(oid, field, read(values)).toLowerCase().includes(part)
  }
  if (fieldName.startsWith('&')) {
    const test = valueTest({ ...field, type: 'text' }, operator, wanted)
    return values => test(shown(oid, field, read(values)))
  }
  const test = valueTest(field, operator, wanted)
  return values => test(read(values))
}

/** In a tree, a record also stands for all those below it. */
function withBranch(oid: string, field: Field, id: string): string {
  const tree = field.to && entityNamed(field.to)
  if (!tree || !tree.above) return id
  const below = [...tableOf(oid, tree).values()].filter(record => id && record[tree.above!] === id)
  return [id, ...below.map(record => withBranch(oid, field, record[tree.id]!))].join(',')
}

function valueTest(field: Field, operator: string, wanted: string): (value: string) => boolean {
  if (operator === '=' || operator === 'ANALYSIS_CURRENT_RECORD') return equalityTest(field, wanted)
  if (operator === '<>' || operator === 'not in') {
    const equals = equalityTest(field, wanted)
    return value => !equals(value)
  }
  const accepts = orders[operator]!
  if (numeric.has(field.type)) return value => value !== '' && accepts(Number(value) - Number(wanted))
  // A day as the upper end takes in all its hours.
  const full = (value: string) => wanted.length > value.length ? startOf(value) : value
  return value => value !== '' && accepts(compareTexts(full(value).slice(0, wanted.length), wanted))
}

const orders: Record<string, (difference: number) => boolean> = {
  '>=': difference => difference >= 0,
  '<=': difference => difference <= 0,
  '>': difference => difference > 0,
  '<': difference => difference < 0,
}

function equalityTest(field: Field, wanted: string): (value: string) => boolean {
  if (wanted === '$NULL$') return value => value === ''
  if (wanted === '$NOT_NULL$') return value => value !== ''
  const period = periodOf(wanted)
  if (period) return value => value >= period[0] && value < period[1]
  if (/^\$\w+\$$/.test(wanted)) throw new Refusal(`不支持的占位符 ${wanted}`)
  if (numeric.has(field.type)) return value => value !== '' && Number(value) === Number(wanted)
  if (!listed.has(field.type)) return value => value === wanted
  const any = new Set(wanted.split(','))
  return value => value.split(',').some(each => any.has(each))
}

const compareTexts = (a: string, b: string) => a < b ? -1 : a > b ? 1 : 0
const collator = new Intl.Collator('zh')

export function sortBy(rows: Values[], field: Field, ascending: boolean, oid: string): Values[] {
  const sign = ascending ? 1 : -1
  if (numeric.has(field.type)) {
    return rows.toSorted((a, b) => (Number(a[field.name] || 0) - Number(b[field.name] || 0)) * sign)
  }
  if (!field.to && (field.options || field.type.startsWith('date'))) {
    return rows.toSorted((a, b) => compareTexts(a[field.name] ?? '', b[field.name] ?? '') * sign)
  }
  const keys = new Map(rows.map(row => [row, shown(oid, field, row[field.name])]))
  return rows.toSorted((a, b) => collator.compare(keys.get(a)!, keys.get(b)!) * sign)
}

export function keywordTest(entity: Entity, keyword: string, oid: string): Test {
  const part = keyword.trim().toLowerCase()
  if (!part) return () => true
  const fields = entity.search.split(' ').map(name => entity.fields.get(name)!)
  return values => fields.some(field => shown(oid, field, values[field.name]).toLowerCase().includes(part))
}

import { Refusal } from '../call.ts'
import type { Entity, Field, FilterCondition, FilterGroup } from './model.ts'
import { shown } from './records.ts'
import { periodOf, type Values } from './values.ts'

export type Test = (values: Values) => boolean

/** Finds the field of a condition or a sort order; refuses those that the asking user may not use. */
export type FieldFinder = (name: string) => Field

const numeric = new Set(['int', 'decimal', 'money', 'percent'])
const listed = new Set(['picklist', 'multi', 'reference', 'referencelist', 'applyUser'])

/** Turns a filter group into a test of records. */
export function testOf(group: FilterGroup, oid: string, find: FieldFinder): Test {
  if (group.type && group.type !== 'AND' && group.type !== 'OR') throw new Refusal(`不支持的条件组合 ${group.type}`)
  const tests = [
    ...(group.filters ?? []).map((condition) => conditionTest(condition, oid, find(condition.fieldName))),
    ...(group.children ?? []).map((child) => testOf(child, oid, find)),
  ]
  if (group.type === 'OR' && tests.length) return (values) => tests.some((test) => test(values))
  return (values) => tests.every((test) => test(values))
}

function conditionTest(condition: FilterCondition, oid: string, field: Field): Test {
  const wanted = String(condition.value ?? '')
  const test = valueTest(field, condition.operator, wanted, oid)
  return (values) => test(values[field.name] ?? '')
}

function valueTest(field: Field, operator: string, wanted: string, oid: string): (value: string) => boolean {
  if (operator === '<>') {
    const equals = valueTest(field, '=', wanted, oid)
    return (value) => !equals(value)
  }
  if (operator === '=') return equalityTest(field, wanted)
  if (operator === 'cl') {
    const part = wanted.toLowerCase()
    return (value) => shown(oid, field, value).toLowerCase().includes(part)
  }
  if (operator !== '>=' && operator !== '<=') throw new Refusal(`不支持的操作符 ${operator}`)
  const sign = operator === '>=' ? 1 : -1
  if (numeric.has(field.type)) return (value) => value !== '' && (Number(value) - Number(wanted)) * sign >= 0
  // A day as the upper end takes in all its hours.
  return (value) => value !== '' && compareTexts(value.slice(0, wanted.length), wanted) * sign >= 0
}

function equalityTest(field: Field, wanted: string): (value: string) => boolean {
  if (wanted === '$NULL$') return (value) => value === ''
  if (wanted === '$NOT_NULL$') return (value) => value !== ''
  const period = periodOf(wanted)
  if (period) return (value) => value >= period[0] && value < period[1]
  if (/^\$\w+\$$/.test(wanted)) throw new Refusal(`不支持的占位符 ${wanted}`)
  if (numeric.has(field.type)) return (value) => value !== '' && Number(value) === Number(wanted)
  if (!listed.has(field.type)) return (value) => value === wanted
  const any = new Set(wanted.split(','))
  return (value) => value.split(',').some((each) => any.has(each))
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
  const keys = new Map(rows.map((row) => [row, shown(oid, field, row[field.name])]))
  return rows.toSorted((a, b) => collator.compare(keys.get(a)!, keys.get(b)!) * sign)
}

export function keywordTest(entity: Entity, keyword: string, oid: string): Test {
  const part = keyword.trim().toLowerCase()
  if (!part) return () => true
  const fields = entity.search.split(' ').map((name) => entity.fields.get(name)!)
  return (values) => fields.some((field) => shown(oid, field, values[field.name]).toLowerCase().includes(part))
}

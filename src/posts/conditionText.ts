/*
 * Rewrites a filter tree into plain comparisons and then writes it as text. `plainGroup` walks
 * down the tree, and `plain` turns each single condition into a small group, since a period or a
 * list of choices may need several comparisons.
 */
import { type FilterCondition, type FilterGroup, writeCondition } from '@/core/condition.ts'
import { periodDays } from '@/fields/date/periods.ts'

/** A filter as a condition text. Such a text knows neither periods nor lists of choices: it compares with moments and single values. */
export const conditionText = (group: FilterGroup): string => writeCondition(plainGroup(group))

const plainGroup = ({ type, filters, children = [] }: FilterGroup): FilterGroup =>
  ({ type, filters: [], children: [...filters.map(plain), ...children.map(plainGroup)] })

function plain(condition: FilterCondition): FilterGroup {
  const { operator, value, type } = condition
  if (type === 'picklist' && operator === '=') {
    // "1,3" becomes two conditions, = '1' OR = '3'.
    return { type: 'OR', filters: value.split(',').map(option => ({ ...condition, value: option })) }
  }
  // A plain day is treated as a period that starts and ends on itself. For other values both ends
  // stay undefined.
  const [first, last] = periodDays[value]?.() ?? (/^\d{4}-\d\d-\d\d$/.test(value) ? [value, value] : [])
  // Being outside a period means before its first moment or after its last, hence OR instead of
  // AND.
  if (operator === '<>' && value in periodDays) {
    return { type: 'OR', filters: [
      { ...condition, operator: '<', value: `${first} 00:00:00` }, { ...condition, operator: '>', value: `${last} 23:59:59` },
    ] }
  }
  const ends: FilterCondition[] = [
    { ...condition, operator: '>=', value: `${first} 00:00:00` }, { ...condition, operator: '<=', value: `${last} 23:59:59` },
  ]
  // "=" on a period keeps both ends, while "<=" on 2026-11-05 keeps only the upper one, 23:59:59,
  // so that the whole day is included. "=" on a plain day keeps neither, and the condition passes
  // unchanged.
  const asked = first ? ends.filter(end => end.operator === operator || operator === '=' && value in periodDays) : []
  return { type: 'AND', filters: asked.length ? asked : [condition] }
}

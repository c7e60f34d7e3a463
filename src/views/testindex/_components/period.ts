import type { FilterCondition } from '@/core/condition.ts'
import { actionSheet, pickDate } from '@/platform/index.ts'

/** The first and the last day. */
export type DateRange = [from: string, to: string]

const periods = { day: '按日', week: '按周', month: '按月', quarter: '按季', year: '按年' }
const names: Record<string, string> = periods

/** An analysis by date names its field and the period that groups it, as in `orderDate$$month`. */
const separator = '$$'

export const dateField = (dimension: string) => dimension.split(separator)[0]!

export const periodName = (dimension: string, range?: DateRange) =>
  range ? range.map(day => day.slice(5)).join(' 至 ') : names[dimension.split(separator)[1]!] ?? '日期'

export const ofRange = (fieldName: string, [from, to]: DateRange): FilterCondition[] =>
  [{ fieldName, operator: '>=', value: from }, { fieldName, operator: '<=', value: to }]

/** Another period for the same field, or the days that shall count; null when the user keeps what there is. */
export async function choosePeriod(dimension: string): Promise<{ dimension: string } | { range: DateRange } | null> {
  const index = await actionSheet([...Object.values(periods), '自定义时间'], '时间')
  if (index === null) return null
  const period = Object.keys(periods)[index]
  if (period) return { dimension: dateField(dimension) + separator + period }
  const from = await pickDate({ title: '开始日期', fields: 'day' })
  const to = from && await pickDate({ title: '结束日期', fields: 'day', min: from })
  return from && to ? { range: [from, to] } : null
}

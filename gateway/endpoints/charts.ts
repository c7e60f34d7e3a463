/*
 * Computes the data behind charts, gauges, indicators and tables from the records that the user
 * may see. The chart routes start with question, which opens the entity, filters its records and
 * sorts them; figures then reduces the rows to one number per measured field. Field names are
 * resolved through the finder made for the user and entity. The last route works without question
 * and reads its filter, keyword, order and page itself.
 */
import type { FilterGroup } from '../../src/core/condition.ts'
import type { CategoryItem, SortItem, ValueItem } from '../../src/services/charts.ts'
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { groupOf, groupRecords } from '../engine/analysis.ts'
import { asFigure } from '../engine/figures.ts'
import type { Entity, Field } from '../engine/model.ts'
import { filterTest, keywordTest, sortBy } from '../engine/query.ts'
import { shown } from '../engine/records.ts'
import { fieldFinder, openEntity, visibleRecords } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
import type { User } from '../organisation/people.ts'

/** What the charts, figures and tables within drawn forms show of the records that the user may see. */
export const charts: Endpoints = {
  'POST /gw/chart/chartCommon': call => {
    const { user, entity, find, rows } = question(call)
    const { field, format, sort } = call.body.category as CategoryItem
    const by = find(field)
    const series = call.body.seriesField as ValueItem[]
    // Rows with an empty category are dropped before grouping, so they appear in no group and
    // their values are missing from the chart's figures.
    const groups = groupRecords(rows.filter(row => row[by.name]), row => groupOf(user.oid, by, row, format || undefined))
    const data = groups.map(group => ({ [by.name]: group.name, ...figures(find, series, group.records) }))
    // Groups keep the order that groupRecords gives them, and desc merely turns it round.
    return { data: sort === 'desc' ? data.toReversed() : data, fieldLabelList: labels(entity, find, call.body) }
  },

  'POST /gw/chart/chartGauge': call => {
    const { entity, find, rows } = question(call)
    // Main and auxiliary fields are measured together over all the filtered rows, without groups.
    const items = [...call.body.gaugeField as ValueItem[], ...call.body.gaugeAssisField as ValueItem[]]
    return { data: figures(find, items, rows), fieldLabelList: labels(entity, find, call.body) }
  },

  'POST /gw/chart/chartTable': call => {
    const { user, entity, find, rows } = question(call)
    const fields = demand(call.body, 'fieldList').split(',').map(find)
    const [page, size] = [Number(demand(call.body, 'page')), Number(demand(call.body, 'pageSize'))]
    return {
      data: rows.slice((page - 1) * size, page * size).map(row =>
        Object.fromEntries(fields.map(field => [field.name, shown(user.oid, field, row[field.name])]))),
      fieldLabelList: labels(entity, find, call.body),
    }
  },

  'POST /gw/chart/chartIndicator': call => {
    const { find, rows } = question(call)
    const items = [...call.body.indicatorField as ValueItem[], ...call.body.compareField as ValueItem[]]
    return Object.fromEntries(Object.entries(figures(find, items, rows)).map(([field, value]) => [field, { label: find(field).label, value }]))
  },

  /** Records as they are stored, for texts that name them. */
  'POST /gw/entity/GetQueryRefEntityData': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    const find = fieldFinder(user, entity)
    const fields = (query.fields ?? '').split(',').filter(Boolean).map(find)
    // A request that names no fields gets the name field.
    const asked = fields.length ? fields : [find(entity.nameField)]
    const [page, size] = [Number(query.page_no ?? 1), Number(query.page_size ?? 50)]
    const tests = [filterTest(body, user.oid, find), keywordTest(entity, query.fieldValue ?? '', user.oid)]
    const found = visibleRecords(user, entity).filter(row => tests.every(test => test(row)))
    // Any value of ascending other than the text true sorts downwards.
    const rows = query.sortField ? sortBy(found, find(query.sortField), query.ascending === 'true', user.oid) : found
    return rows.slice((page - 1) * size, page * size)
      .map(row => ({ id: row[entity.id]!, ...Object.fromEntries(asked.map(field => [field.name, shown(user.oid, field, row[field.name])])) }))
  },
}

function question({ body, user }: UserCall) {
  const entity = openEntity(user, demand(body, 'entity'))
  const find = fieldFinder(user, entity)
  const test = filterTest(body.dataFilterCondi as FilterGroup, user.oid, find)
  const found = visibleRecords(user, entity).filter(test)
  // The last sort item is applied first, so the first one has the final say. For A then B, rows
  // are sorted by B and then by A, which relies on sortBy keeping the order of rows that are equal
  // in A.
  const rows = (body.sortCombi as SortItem[]).toReversed()
    .reduce((sorted, { field, type }) => sortBy(sorted, find(field), type !== 'desc', user.oid), found)
  return { user: user as User, entity, find, rows }
}

type Find = (name: string) => Field

/**
 * The id and empty names are skipped, so an empty field list gives no labels.
 */
const labels = ({ id }: Entity, find: Find, { fieldList }: Arguments<unknown>) =>
  Object.fromEntries(String(fieldList ?? '').split(',').filter(name => name && name !== id).map(name => [name, find(name).label]))

const aggregates: Record<string, (values: number[]) => number> = {
  sum: values => values.reduce((sum, value) => sum + value, 0),
  count: values => values.length,
  // With no values the length 0 is returned itself, which avoids dividing by zero.
  avg: values => values.length && aggregates.sum!(values) / values.length,
  max: values => Math.max(...values, 0),
  // Math.min without arguments gives Infinity, so an empty list is answered with 0.
  min: values => values.length ? Math.min(...values) : 0,
}

function figures(find: Find, items: readonly ValueItem[], rows: readonly Values[]) {
  return Object.fromEntries(items.map(({ field, aggregate }) => {
    // A missing or empty aggregate means a sum.
    const work = aggregates[aggregate || 'sum']
    if (!work) throw new Refusal(`不支持的汇总方式 ${aggregate}`)
    const measured = find(field)
    // Empty values count as 0, also in averages: 10, empty and 20 average to 10, not 15.
    return [field, Number(asFigure(measured, work(rows.map(row => Number(row[measured.name] || 0)))))]
  }))
}

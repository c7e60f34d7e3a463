import type { FilterGroup } from '@/core/condition.ts'
import { post } from '@/core/request/service.ts'
import { asSent } from '@/core/request/shape.ts'

/** What charts and tables within a form show: the server groups and sums the records up. */

/** A field by which records are grouped; `format` says how, as the "month" of a date. */
export interface CategoryItem {
  field: string
  sort: string
  format: string
}

export interface ValueItem extends CategoryItem {
  aggregate: string
}

export interface SortItem {
  field: string
  type: string
}

/** Empty when nothing restricts the records. */
type Filter = FilterGroup | Record<string, never>

export type ChartRow = Record<string, string | number | null | undefined>

/** `fieldLabelList`: what the fields are called. */
export interface ChartRows {
  data: ChartRow[]
  fieldLabelList: Record<string, string>
}

export const req_getDataChartBar = (
  entity: string, category: CategoryItem, seriesField: ValueItem[], sortCombi: SortItem[], dataFilterCondi: Filter, fieldList: string,
) => post<ChartRows>(
  '/gw/chart/chartCommon', { entity, category, seriesField, sortCombi, dataFilterCondi, fieldList }, {}, { data: [asSent], fieldLabelList: {} })

export const req_getDataChartLine = req_getDataChartBar
export const req_getDataChartPie = req_getDataChartBar
export const req_getDataChartFunnel = req_getDataChartBar

export const req_getDataChartGauge = (
  entity: string, gaugeField: ValueItem[], gaugeAssisField: ValueItem[], sortCombi: SortItem[], dataFilterCondi: Filter, fieldList: string,
) => post<{ data: ChartRow; fieldLabelList: Record<string, string> }>(
  '/gw/chart/chartGauge', { entity, gaugeField, gaugeAssisField, sortCombi, dataFilterCondi, fieldList }, {}, { data: {}, fieldLabelList: {} })

/** Pages count from 1. */
export const req_getDataChartTable = (
  entity: string, columnField: ValueItem[], page: number, pageSize: number, sortCombi: SortItem[], dataFilterCondi: Filter, fieldList: string,
) => post<ChartRows>(
  '/gw/chart/chartTable', { entity, columnField, page, pageSize, sortCombi, dataFilterCondi, fieldList }, {}, { data: [asSent], fieldLabelList: {} })

export const req_getDataChartIndicator = (
  entity: string, indicatorField: ValueItem[], compareField: ValueItem[], sortCombi: SortItem[], dataFilterCondi: Filter,
) => post<Record<string, { label?: string; value?: string | number }>>(
  '/gw/chart/chartIndicator', { entity, indicatorField, compareField, sortCombi, dataFilterCondi }, {}, {})

import { advQuery, equals, notDisabled } from '../advQuery.ts'
import { type FilterCondition, type FilterGroup, filterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { needed, optional } from '@/core/request/shape.ts'

/** The records that have `value` in all fields of `matchFields` (joined by ","), or in any of them. */
export const req_advUniversalRelationsData = (
  entity: string, fields: string, matchFields: string, value: string, keyword: string, page: number, anyMatch?: boolean,
  only?: FilterGroup,
) =>
  advQuery({
    entity,
    fields,
    keyword,
    page,
    isDeleted: 0,
    userRule: notDisabled,
    only,
    group: {
      type: anyMatch ? 'OR' : 'AND',
      filters: matchFields ? matchFields.split(',').map(name => equals(name, value)) : [],
    },
  })

/** One page of a list. With `parseSenior` false, `senior` is the whole condition. */
export const req_advUniversalEntityList = (
  entity: string, fields: string, _unused: unknown, extra: FilterCondition[], keyword: string, page: number,
  group: FilterGroup, sortField: string, ascending: boolean | string, times?: number, senior?: object, parseSenior = true,
  only?: FilterGroup,
) =>
  advQuery({
    entity,
    fields,
    extra,
    only,
    keyword,
    page,
    group,
    isDeleted: 0,
    sort: { field: sortField, ascending },
    times,
    senior: parseSenior ? undefined : senior ?? {},
  })

export const req_advReferenceList = (
  entity: string, fields: string, group: FilterGroup | undefined, keyword: string, page: number,
) => advQuery({ entity, fields, group, keyword, page })

/** Records in which one of `fields` (joined by ",") holds the text; all records without a text. */
export const req_searchRecords = (entity: string, fields: string, page: number, text: string) =>
  advQuery({
    entity,
    fields,
    page,
    userRule: notDisabled,
    group: { type: 'OR', filters: text ? fields.split(',').map(fieldName => ({ fieldName, operator: 'cl', value: text })) : [] },
  })

export const req_GetQueryListViewUser = (page: number, size: number) =>
  advQuery({ entity: 'User', fields: 'userName,mobilePhone', page, size, sort: { field: 'userName', ascending: true }, userRule: notDisabled })

export interface ColumnRecord {
  fieldName: string
  fieldLabel: string
  type?: string
  [more: string]: unknown
}

/** A card's layout as the server sends it. */
export interface CardLayoutArea {
  rows: { cells: CardLayoutCell[] }[]
  [more: string]: unknown
}

export interface CardLayoutCell {
  name: string
  label: string
  type: string
  [more: string]: unknown
}

export const req_apiUniversalGridColumnFields = (entity: string, type = '') =>
  get<ColumnRecord[]>('/gw/apiGrid/gridColumnFields', { entity, type }, needed([{ fieldLabel: '' }]))

export const req_apiUniversalGridColumnLayout = (entity: string) =>
  get<CardLayoutArea[]>('/gw/apiGrid/gridColumnLayout', { entity }, [{ rows: [{ cells: [{ label: '' }] }] }])

/** What the filter screen offers, and the fields that a keyword is looked for in (joined by ","). */
export interface GridSearch {
  searchData: SearchField[]
  searchFielName: string
}

export interface SearchField {
  name: string
  label: string
  type: string
  length?: number
  list?: { label: string; value: string }[]
  options?: { label: string }[]
  to?: string
  showRecentRecord?: string
}

export const req_universalGridSearch = (entity: string) =>
  get<GridSearch>('/gw/apiGrid/gridSearch', { entity }, {
    searchData: [{ label: '', length: optional(0), list: optional([]), options: optional([]) }], searchFielName: '',
  })

/** A choice of records that the organisation made ready. */
export interface ListCategory {
  filterName: string
  filter: FilterGroup
  /** Chosen when the list opens. */
  isDefault?: boolean
}

export const req_apiGridGridfilter = (entity: string) => get<ListCategory[]>('/gw/apiGrid/gridfilter', { entity }, [{ filter: filterGroup, isDefault: false }])

/** Saves the user's choice of filter fields, despite its name; they are joined by ",". */
export const getGridSearch = (settings: { entity: string; fields: string }) => post('/gw/gridSearch/saveGridSearch', settings)

export const getUserCommonFunction = ({ entityName }: { entityName: string }) =>
  get<ColumnRecord[]>('/gw/gridSearch/getGridSearch', { entity: entityName }, [])

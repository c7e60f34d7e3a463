import type { MenuEntry } from '@/core/menu.ts'
import { get, post } from '@/core/request/service.ts'

/** Narrows an analysis to one record, such as an activity. */
export interface AnalysisScope {
  name: string
  id: string
}

const systemParamOf = (scope?: AnalysisScope | '') =>
  scope ? JSON.stringify({ [scope.name]: scope.id }) : undefined

// Figures and charts

export const rq_GetHomeData = (times?: number) =>
  get<Record<string, unknown>>('/gw/home/GetHomeData', { times: times || undefined })

export interface NumberAnalysis {
  result: number | string
  sourceEntity: string
  sourceEntityName: string
  /** JSON text of a filter group. */
  filter: string
}

export const rq_GetNumberAnalysisExecute = (analysisId: string, scope?: AnalysisScope | '') =>
  get<NumberAnalysis>('/gw/analysis/GetNumberAnalysisExecute', { analysisId, systemParam: systemParamOf(scope) })

export const rq_GetAnalysisExecute = (
  analysisId: string, dimension: string, measureArray: string | string[], filterJSON: string, times?: number,
  scope?: AnalysisScope | '',
) =>
  get('/gw/analysis/GetAnalysisExecute', {
    analysisId, dimension, measureArray, filterJSON, systemParam: systemParamOf(scope), times: times || undefined,
  })

export const rq_GetComponentsByTypes = (type: string) =>
  get<object[]>('/gw/analysis/GetComponentsByTypes', { type })

export const GetComponentsByTypeAndPortal = (type: string, pagePortalThemeId: string) =>
  get<object[]>('/gw/analysis/GetComponentsByTypeAndPortal', { type, pagePortalThemeId })

/** Answers the condition text that leads from an item of a chart to its records. */
export const getAnalysisfilers = (
  query: { analysisId: string; name: string; seriesName: string; systemParam?: string },
) => get<string>('/gw/analysis/getAnalysisFilters', query)

// Data boards

export interface DataBoard {
  homeDataBoardId: string
  homeDataBoardName: string
  type: string
}

export const listHomeDataBoard = () => get<DataBoard[]>('/gw/homeDataBoard/listHomeDataBoard')

export const getHomeDataBoardById = (homeDataBoardId: string) =>
  get<{ entity: string; name: string; pagePortalThemeId: string; listModuleRecord: object[] }>(
    '/gw/homeDataBoard/getHomeDataBoardById', { homeDataBoardId })

export const getHomePrivileges = () => get<{ openAnnouncementBtn?: boolean }>('/gw/home/getPrivilege')

export const req_getEntitys = () => get<object[]>('/gw/entity/getEntitys')

// Apps

export const req_GetMenu = () => get<MenuEntry[]>('/gw/user/GetMenuV2', { isMobile: true })

export const req_getAccountingReport = () => get<{ prevPeriod?: string }>('/gw/accounting/GetAccountingReport')

export interface TemplateQuery {
  type?: number | string
  type_code?: string
  firstResult?: number
  maxResults?: number
}

export const GetTemplateList = ({ type, type_code = '', firstResult = 0, maxResults = 10 }: TemplateQuery = {}) =>
  get<object[]>('/gw/cft/template/GetTemplateList', { type, type_code, firstResult, maxResults })

// Updates and scanned codes

export interface AppUpdate {
  /** There is an update. */
  update: boolean
  /** 2: a resource package at `wgtUrl`; otherwise a full installer at `apkUrl`. */
  state: number
  wgtUrl?: string
  apkUrl?: string
  updateContent: string
  newVersion: string
}

export const appupdate = (version: string, apkName: 'TIV' | 'v5TIV' | 'LST' | 'v5LST') =>
  get<AppUpdate>('/gw/update/appupdate', { version, apkName })

/** Answers the long address behind a scanned link. */
export const req_getQrCodeApi = (id: string) => get<string>('/tiv/getQrCodeApi', { id })

export const rq_GetScanLogn = (uid: string, state: number | string, userId = '', oid = '') =>
  post('/gw/qrCodeState/update', { uid, state, userId, oid })

import { type MenuEntry, menuEntry } from '@/core/menu.ts'
import { get, post } from '@/core/request/service.ts'
import { needed, optional, type Shape } from '@/core/request/shape.ts'

/** Narrows an analysis to one record, such as an activity. */
export interface AnalysisScope {
  name: string
  id: string
}

const systemParamOf = (scope?: AnalysisScope | '') =>
  scope ? JSON.stringify({ [scope.name]: scope.id }) : undefined

// Figures and charts

export const rq_GetHomeData = (times?: number) =>
  get<Record<string, unknown>>('/gw/home/GetHomeData', { times: times || undefined }, {})

export interface NumberAnalysis {
  result: string
  sourceEntity: string
  sourceEntityName: string
  /** JSON text of a filter group. */
  filter: string
}

export const rq_GetNumberAnalysisExecute = (analysisId: string, scope?: AnalysisScope | '') =>
  get<NumberAnalysis>('/gw/analysis/GetNumberAnalysisExecute', { analysisId, systemParam: systemParamOf(scope) }, needed({ result: '0' }))

export interface AnalysisItem {
  name: string
  value: number | string
  /** The series that the item belongs to. */
  group?: string
}

export interface AnalysisReply {
  /** The server's chart type; "ORDER" is a ranking. */
  type: string
  sName: string
  /** How a chart of two levels lays its series beside or upon one another. */
  level?: 'twoLevelSortGroup' | 'twoLevelSortStack' | ''
  /** "count" stands for whole numbers. */
  aggregator?: string
  /** The date field and the period that it is grouped by, joined by "$$"; only analyses by date have one. */
  dimension?: string
  /** What can be shown in place of the present figures. */
  measureArray?: { id: string; name: string }[]
  result?: AnalysisItem[]
  sourceEntity?: string
  sourceEntityName?: string
  /** JSON text of a filter group. */
  filter?: string
}

export const analysisReply: Shape<AnalysisReply> = { measureArray: optional([]), result: optional([]) }

export const rq_GetAnalysisExecute = (
  analysisId: string, dimension: string, measureArray: string | string[], filterJSON: string, times?: number,
  scope?: AnalysisScope | '',
) =>
  get<AnalysisReply>('/gw/analysis/GetAnalysisExecute', {
    analysisId, dimension, measureArray, filterJSON, systemParam: systemParamOf(scope), times: times || undefined,
  }, needed(analysisReply))

/** A figure or chart that can be added to a board. */
export interface BoardComponent {
  portalId: string
  portalName: string
  chartType?: string
}

export const rq_GetComponentsByTypes = (type: string) =>
  get<BoardComponent[]>('/gw/analysis/GetComponentsByTypes', { type }, [])

export const GetComponentsByTypeAndPortal = (type: string, pagePortalThemeId: string) =>
  get<BoardComponent[]>('/gw/analysis/GetComponentsByTypeAndPortal', { type, pagePortalThemeId }, [])

/** Answers the condition text that leads from an item of a chart to its records. */
export const getAnalysisfilers = (analysisId: string, name: string, scope?: AnalysisScope | '') =>
  get<string | undefined>('/gw/analysis/getAnalysisFilters', { analysisId, name, seriesName: '', systemParam: systemParamOf(scope) }, optional(''))

// Data boards

export interface DataBoard {
  homeDataBoardId: string
  homeDataBoardName: string
  /** A general board is about the whole company, the other about one record at a time. */
  type: 'general' | 'analysisModuleRecord'
}

export interface DataBoardDetail {
  /** The entity of the records that the board can be about, and its label. */
  entity: string
  name: string
  /** Names what can be added to the board. */
  pagePortalThemeId: string
  listModuleRecord?: { moduleRecordId: string; moduleRecordName: string }[]
}

export const listHomeDataBoard = () => get<DataBoard[]>('/gw/homeDataBoard/listHomeDataBoard', {}, [])

export const getHomeDataBoardById = (homeDataBoardId: string) =>
  get<DataBoardDetail>('/gw/homeDataBoard/getHomeDataBoardById', { homeDataBoardId }, needed({ listModuleRecord: optional([]) }))

export const getHomePrivileges = () => get<{ openAnnouncementBtn: boolean }>('/gw/home/getPrivilege', {}, { openAnnouncementBtn: true })

export const req_getEntitys = () => get<object[]>('/gw/entity/getEntitys', {}, [])

// Apps

export const req_GetMenu = () => get<MenuEntry[]>('/gw/user/GetMenuV2', { isMobile: true }, [menuEntry])

export const req_getAccountingReport = () => get<{ prevPeriod?: string }>('/gw/accounting/GetAccountingReport', {}, {})

export interface TemplateQuery {
  type?: number | string
  type_code?: string
  firstResult?: number
  maxResults?: number
}

export const GetTemplateList = ({ type, type_code = '', firstResult = 0, maxResults = 10 }: TemplateQuery = {}) =>
  get<object[]>('/gw/cft/template/GetTemplateList', { type, type_code, firstResult, maxResults }, [])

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
  get<AppUpdate>('/gw/update/appupdate', { version, apkName }, { update: false, state: 0 })

/** Answers the long address behind a scanned link. */
export const req_getQrCodeApi = (id: string) => get<string>('/tiv/getQrCodeApi', { id }, '')

export const rq_GetScanLogn = (uid: string, state: number | string, userId = '', oid = '') =>
  post('/gw/qrCodeState/update', { uid, state, userId, oid })

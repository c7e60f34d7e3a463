import { type FilterGroup, filterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { either, named, optional, type Shape } from '@/core/request/shape.ts'

type ActionType = 'create' | 'update'

/** What a chosen record means for another field of the form. */
export interface CascadeEntry {
  /** A further field that is filled with the first result. */
  mainField?: string
  result?: { id: string; name: string }[]
  /** A reference field that now offers only records whose `relationField` holds the chosen one. */
  associateField?: string
  relationField?: string
  lookupLevel?: number
}

export interface CascadeAnswer {
  /** What the chosen record is called. */
  value: string
  cascade: CascadeEntry[]
}

/** A value that a chosen record brings into another field. */
export interface MappingEntry {
  destName: string
  destValue: string
  destLabel: string
  details?: MappingEntry[][]
  cascade?: CascadeEntry[] | CascadeAnswer
}

const cascadeEntry: Shape<CascadeEntry> = { result: optional([]), lookupLevel: 0 }

const cascadeAnswer: Shape<CascadeAnswer> = { cascade: [cascadeEntry] }

const mappingEntry: Shape<MappingEntry> = {
  get details() { return optional<MappingEntry[][]>([[mappingEntry]]) },
  cascade: optional(either([cascadeEntry], cascadeAnswer)),
}

export interface LayoutRule {
  layoutRuleId: string
  /** 0 when saving, 1 while the page is open, 2 both. */
  type?: 0 | 1 | 2
  conditions: FilterGroup
  actions: RuleAction[]
}

export interface RuleAction {
  type: 'error' | 'readonly' | 'unReadonly' | 'hide' | 'show' | 'require' | 'unRequire'
  impactFields?: string[]
  additionalContent?: { errorMessage?: string }
}

export interface DynamicScript {
  dynamicScriptId: string
  triggerType: string
  scriptContent: string
}

/** A record as the look-up search answers it; the first field holds its id. */
export interface LookUpRecord {
  _fields: { _fieldName: string; _displayLabel: string; _fieldValue: string }[]
}

export const req_GetEntityCascade = (id: string, entity: string, fieldName: string) =>
  get<CascadeAnswer>('/gw/entity/GetEntityCascade', { id, entity, fieldName }, cascadeAnswer)

export const req_GetEntityFieldMappingManager = (id: string, entity: string, fieldName: string, actionType: ActionType) =>
  get<MappingEntry[]>('/gw/entity/GetEntityFieldMappingManager', { id, entity, fieldName, actionType }, [mappingEntry])

export const req_initEntityMainData = (id: string, entity: string, fieldName: string, actionType?: ActionType) =>
  get<{ data: Record<string, MappingEntry>; hasDetailEntity?: boolean }>(
    '/gw/entity/initEntityMainData', { id, entity, fieldName, actionType: actionType || undefined }, { data: named(mappingEntry), hasDetailEntity: false })

/** Answers the detail lines that the chosen record brings, each by field name. */
export const req_initEntityDetailData = (id: string, entity: string, fieldName: string, actionType: ActionType) =>
  get<Record<string, MappingEntry>[]>('/gw/entity/initEntityDetailData', { id, entity, fieldName, actionType }, [named(mappingEntry)])

/**
 * The records of `to` that the reference field `fieldName` of `entity` may take. Values in `condition` are written by
 * `quoteLiteral`; pages are 20 records apart.
 */
export const req_GetEntityLookUpSearch = (
  queryValue: string, fieldName: string, entity: string, showFields: string, to: string, condition: string,
  firstResult: number, maxResults?: number,
) =>
  get<LookUpRecord[] | { data: LookUpRecord[] }>('/gw/entity/GetEntityLookUpSearch', {
    queryValue, fieldName, entity, showFields, to, condition, firstResult, maxResults,
  }, either([{ _fields: [] }], { data: [{ _fields: [] }] }))

export const req_layoutRules_query = (query: { layoutId: string; type?: number | string }) =>
  get<LayoutRule[]>('/gw/layoutRules/query', query, [{
    type: optional(0), conditions: filterGroup, actions: [{ impactFields: optional([]), additionalContent: optional({}) }],
  }])

/** Answers the ids of the rules that fired. References and choices are sent as they are stored, all else as it is shown. */
export const req_layoutRules_verify = (query: { layoutId: string; type: number }, values: object) =>
  post<string[]>('/gw/layoutRules/verify', values, query, [])

export const req_dynamicScript_query = (query: { masterEntity: string; detailEntity: string }, body: object) =>
  post<{ masterModels: DynamicScript[]; detailModels: DynamicScript[] }>('/gw/dynamicScript/query', body, query, { masterModels: [], detailModels: [] })

export const req_formulaExecute = (
  formula: { fieldName: string; formula: string; params: Record<string, unknown>; entityName: string },
) => post<{ value?: string }>('/gw/formula/execute', formula, {}, {})

import type { SavedRecord } from '../types.ts'
import { areas, type EntityLayout, type LayoutArea, type LayoutMulti, type LayoutPickList, pickLists } from './entities.ts'
import { type EntityField, entityField } from './records.ts'
import { get, post } from '@/core/request/service.ts'
import { needed, optional } from '@/core/request/shape.ts'

export interface Person {
  userId: string
  userName: string
  head?: string
}

/** 0 submitted, 1 approved, 2 cancelled, -1 refused, 3 sent back, 4 to be submitted, 5 ended. */
export type AuditState = -1 | 0 | 1 | 2 | 3 | 4 | 5

export interface AuditHistoryEntry {
  historyId: string
  auditState?: AuditState
  auditerId: string
  auditerName: string
  head: string
  remark: string
  auditOn: string
  photos: { url: string }[]
  attachments: { url: string }[]
  /** Absent where nobody has to act. */
  nextAuditers?: Person[]
  /** Empty when no step follows. */
  nextStepName: string
  canFreeBack: boolean
  canRecovery: boolean
}

export interface AuditFlow {
  /** Oldest first. */
  his: AuditHistoryEntry[]
  nextStepMessage: { nextStepId: string; nextAuditers: Person[] }
  setting: { canSelectUser: boolean; canClose: boolean }
}

export interface AuditDecision {
  entityId: string
  /** 1 agree, -1 refuse, 3 reconsider, 7 transfer. */
  state: number
  remark: string
  nextStepId: string
  /** User ids, joined by ",". */
  nextAuditers: string
  transferAuditors: string
  /** Stored paths, joined by "|||"; so are the photos. */
  attachments: string
  photos: string
  end_audit: boolean
  backId: string
}

export interface BatchDecision {
  state: number
  remark: string
  attachments: string
  photos: string
  nextAuditers: string
  entityIds: string
}

// Approval

export const req_AuditFlow = (entityId: string) => get<AuditFlow>('/gw/auditFlow/GetAuditFlowV2', { entityId }, {
  his: [{ auditState: optional(0), auditOn: '', photos: [], attachments: [], nextAuditers: optional([]), canFreeBack: false, canRecovery: false }],
  nextStepMessage: { nextAuditers: [] },
  setting: { canSelectUser: false, canClose: false },
})

export interface CurrentAudit {
  auditState: AuditState
  allowTransferAudit: boolean
  /** Who approved the record last may still repeal the approval. */
  isRepeal: boolean
  /** Who must act; absent where nobody has to. */
  nextAuditers?: Person[]
}

/** Answers nothing when the record was never submitted. */
export const req_CurrentAuditFlow = (entityId: string) =>
  get<CurrentAudit | undefined>('/gw/auditFlow/getCurrentAuditFlow', { entityId }, optional({
    auditState: needed(0), allowTransferAudit: false, isRepeal: false, nextAuditers: optional([]),
  }))

export const req_ShowAudit = (entityId: string) =>
  get<{ flowId: string; flowName: string }[]>('/gw/auditFlow/GetAudits', { entityId }, [])

export const req_SubmitAudit = ({ entityId, flowId }: { entityId: string; flowId: string }) =>
  post('/gw/auditFlow/auditFlowSubmit', { entityId, flowId })

export const req_RepealAudit = (entityId: string) => post('/gw/auditFlow/auditFlowRepeal', { entityId })

export const req_doAudit = ({ entityId, state, remark, ...decision }: AuditDecision) =>
  post('/gw/auditFlow/doAudit', decision, { entityId, state, remark })

export const recorvery = (historyId: string) => post('/gw/auditFlow/recorvery', { historyId })

export const batchAudit = (decision: BatchDecision) => post('/gw/auditFlow/BatchAudit', decision)

// Workflow steps and progress

export interface WorkflowStep {
  flowStepId: string
  name: string
  isFinished: 'true' | 'false'
}

export const req_GetStep = (entity: string, entityId: string) =>
  get<WorkflowStep[]>('/gw/workFlow/GetStep', { entity, entityId }, [])

/** The form of one step. */
export interface WorkflowStepData extends Pick<EntityLayout, 'pickList' | 'multi' | 'OAType'> {
  flow: {
    /** The step makes a new record, else it edits the record whose step it is. */
    isCreate: boolean
    isFinished: 'true' | 'false'
    entityName: string
    /** Empty when the step has no detail lines. */
    detailName: string
    label: string
  }
  layout: LayoutArea[]
  detailLayout: LayoutArea[]
  /** How a line is shown as a card. */
  detailListLayout: LayoutArea[]
  detailPicklist: LayoutPickList[]
  detailMuit: LayoutMulti[]
  /** The record that is edited, or that a finished step made. */
  entityMessage?: EntityField[]
  detailEntityMessage: StepLineField[][]
  /** What a new record starts with: shown texts by field, and stored values under the field's name with "-value" behind it. */
  data?: Record<string, string>
  /** The step was carried out when its data was asked for. */
  quickUpdate?: boolean
}

/** Of the field that carries `entityId`, `fieldValues` is the id of the line. */
export type StepLineField = Pick<EntityField, 'fieldName' | 'entityId'> & { fieldValues?: unknown }

export const req_GetStepData = (flowStepId: string, entityId: string) =>
  get<WorkflowStepData>('/gw/workFlow/GetStepDataV2', { flowStepId, entityId }, {
    flow: needed({ isCreate: false, detailName: '', label: '' }),
    layout: needed(areas),
    pickList: pickLists,
    multi: [{}],
    detailLayout: areas,
    detailListLayout: areas,
    detailPicklist: pickLists,
    detailMuit: [{}],
    entityMessage: optional([entityField]),
    detailEntityMessage: [[]],
    data: optional({}),
    quickUpdate: false,
  })

/** `values` may hold the lines as JSON text, `detailData`. */
export const req_dealWorkFlow = (
  isCreate: boolean, flowStepId: string, entityName: string, relativeId: string, values: object,
) => post<SavedRecord>('/gw/workFlow/dealWorkFlow', values, { isCreate, flowStepId, entityName, relativeId }, { record_id: '' })

/** Something that happened around a record, and the record that tells of it. */
export interface ProgressEntry {
  progressAxisLogId: string
  entity: string
  entityId: string
  /** The title of that record's page. */
  entityName: string
  menuLabel: string
  content?: string
  createdBy?: string
  createdOn?: string
}

export const req_GetProgress = (entity: string, entityId: string) =>
  get<ProgressEntry[]>('/gw/progressAxis/GetProgress', { entity, entityId }, [])

export const req_getProgressAxisDetail = (progressAxisLogId: string) =>
  get('/gw/progressAxis/getProgressAxisDetail', { progressAxisLogId })

// Assignment and sharing. Entities and ids are joined by ",".

type YesNo = 'true' | 'false'

export interface RelatedEntities {
  privilegeAssignReference: { id: string; name: string }[]
  privilegeAssignRelation: { id: string; name: string }[]
  privilegeShareReference: { id: string; name: string }[]
  privilegeShareRelation: { id: string; name: string }[]
}

/** Answers a text to show, as does `req_share`. */
export const req_assign = (
  relationAssignEntities: string, relationShareEntities: string, owningUser: string, ids: string, sendMessage: YesNo,
) =>
  get<string>('/gw/assignAndShare/assign', {
    relationAssignEntities, relationShareEntities, owningUser, ids, sendMessage,
  }, '')

export const req_assignAndShareAssign = req_assign

export const req_share = (relationShareEntities: string, owningUser: string, ids: string, sendMessage: YesNo) =>
  post<string>('/gw/assignAndShare/share', { relationShareEntities, owningUser, ids, sendMessage }, {}, '')

export const req_assignAndShareGetRelations = (entity: string) => get('/gw/assignAndShare/getRelations', { entity })

export const req_assignAndShareGetRelationsV2 = (entity: string) =>
  get<RelatedEntities>('/gw/assignAndShare/GetRelationsV2', { entity }, {
    privilegeAssignReference: [], privilegeAssignRelation: [], privilegeShareReference: [], privilegeShareRelation: [],
  })

// To-do centre

export interface TodoGroup {
  name: string
  /** "Approval" for records that wait for decisions, "CustomizeToDo" for lists that the company defined, "OA" for posts. */
  type: string
  children: TodoEntry[]
}

export interface TodoEntry {
  name: string
  entityName: string
  index: string
  icon: string
  count: number
  isBatchApproval: boolean
  /** One filter text for the entity, or one for each class; a filter of records is a group as JSON text. */
  filter?: string | Record<string, string>
}

export const getToDoCenterMenus = () =>
  get<{ menus: TodoGroup[] }>('/gw/toDoCenter/getToDoCenterMenus', { isMobile: true }, { menus: [{ children: [{ count: 0, isBatchApproval: false }] }] })

import { type FilterGroup, filterGroup } from '@/core/condition.ts'
import { get } from '@/core/request/service.ts'
import { named, needed, optional, type Shape } from '@/core/request/shape.ts'

// What the server knows about an entity: its setting, the user's rights on it, its layouts.

export interface EntitySetting {
  /** 1 marks a virtual entity: a table whose rows open nothing. */
  entityType?: number
  isInventory?: boolean
  inventoryVersions?: string
  isSysSecondPwd?: boolean
  isSecondPwd?: boolean
  isUseShare?: boolean
  isUseComment?: boolean
  isUseAuditFlow?: boolean
}

export const entitySetting = (entity: string) => get<EntitySetting>('/gw/entity/entitySetting', { entity }, needed({
  entityType: 0, isInventory: false, isSysSecondPwd: false, isSecondPwd: false, isUseShare: false, isUseComment: false, isUseAuditFlow: false,
}))

export interface EntityAuthority {
  read?: boolean
  comment?: boolean
  /** Creating takes `create` and `addPrivilege`; editing and deleting likewise take both of their rights. */
  create?: boolean
  addPrivilege?: boolean
  update?: boolean
  updatePrivilege?: boolean
  delete?: boolean
  deletePrivilege?: boolean
  assign?: boolean
  share?: boolean
  copyPrivilege?: boolean
  showYongYouSyncBtn?: boolean
  disableUser?: boolean
  userReset?: boolean
  userUnlink?: boolean
  isMainEntity?: boolean
}

export const req_EntityCheckPrivileges = (entityName: string) =>
  get<EntityAuthority>('/gw/entity/EntityCheckPrivileges', { entityName }, needed(named(false)))

export interface ParentChildModule {
  id?: string
  entityName?: string
  masterEntityName?: string
  masterEntityLabel?: string
  detailEntityName?: string
}

/** A record id that the server does not know fails with the text "NullPointerException". */
export const getParentChildModule = (query: { entityName: string } | { id: string }) =>
  get<ParentChildModule>('/gw/get/entityInfo', query, {})

export interface LayoutCell {
  name: string
  label: string
  type: string
  entity: string
  req?: boolean
  /** For dates: how precise they are. */
  length?: number
  readable?: boolean
  canCreate?: boolean
  canUpdate?: boolean
  defaultValue?: string
  defaultValueLabel?: string
  compute?: boolean
  onlyWebExpression?: boolean
  express?: string
  /** Of a reference to "Subject": the tree that is offered, and whether only its last level may be chosen. */
  subjectType?: string
  selectionFinalLevel?: boolean
  autoLocation?: boolean
  dynamicScript?: string
  to?: string
  nameField?: string
  showFields?: string
  referenceFilterCondition?: FilterGroup
  /** Of the quantity in the only line of a stock document: its serial numbers, where the line itself does not bring them. */
  text?: string
  allowPhotograph?: boolean
  allowUpload?: boolean
  allowUploadPicture?: boolean
  allowUploadAttachment?: boolean
  allowSelectLabels?: boolean
}

export interface PickListOption {
  value: string
  lable: string
  isDefault?: string
  color?: string
}

export interface LayoutPickList {
  fieldName: string
  options: PickListOption[]
}

export interface LayoutMulti {
  fieldName: string
  /** Names joined by ",", as is `defaultValue`. */
  options: string
  defaultValue?: string
}

export interface LayoutArea {
  id: string
  title: string
  /** Shows its content while this is "false". */
  isSpread: 'true' | 'false'
  packUpDetail?: boolean
  rows: { cells: LayoutCell[] }[]
}

export interface EntityLayout {
  layoutId: string
  areas: LayoutArea[]
  pickList: LayoutPickList[]
  multi: LayoutMulti[]
  hasDetail?: DetailLayout
  detailLayoutId?: string
  OAType?: string
}

export interface DetailLayout {
  /** Empty when the entity has no detail lines. */
  detailEntityName: string
  detailEntityLabel: string
  detailLayout: LayoutArea[]
  detailPickList: LayoutPickList[]
  detailMulti: LayoutMulti[]
  detailInfoAreas: (LayoutArea & { useEmptyJudgment?: string; useDeleteTips?: string })[]
}

const cell: Shape<LayoutCell> = {
  label: '',
  req: false,
  length: optional(0),
  readable: false,
  canCreate: false,
  canUpdate: optional(false),
  compute: false,
  onlyWebExpression: false,
  selectionFinalLevel: false,
  autoLocation: false,
  referenceFilterCondition: optional(filterGroup),
  allowPhotograph: false,
  allowUpload: false,
  allowUploadPicture: false,
  allowUploadAttachment: false,
  allowSelectLabels: false,
}

/** An area without rows, and a row without cells, are empty. */
export const areas: Shape<LayoutArea[]> = [{ packUpDetail: false, rows: [{ cells: [cell] }] }]

export const pickLists: Shape<LayoutPickList[]> = [{ options: [{ value: '', lable: '' }] }]

/** `id` is a record's; `multipleLayoutId` names the form layout that the user chose. */
export const req_apiLayoutMobileLayout = (entity: string, id: string, multipleLayoutId?: string) =>
  get<EntityLayout>('/gw/layout/mobileLayoutV2', { entity, id, multipleLayoutId }, {
    areas: needed(areas),
    pickList: pickLists,
    multi: [{}],
    hasDetail: { detailEntityName: '', detailEntityLabel: '', detailLayout: areas, detailPickList: pickLists, detailMulti: [{}], detailInfoAreas: areas },
  })

/** One of several layouts in which new records can be typed. */
export interface FormLayout {
  id: string
  name: string
}

export const getMultipleLayout = (entity: string) =>
  get<{ mLayouts: FormLayout[] }>('/gw/layout/getMultipleLayout', { entity }, { mLayouts: [] })

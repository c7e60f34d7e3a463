// What the server says about records, and what lists and forms make of it. Look-alike words of the protocol
// (`lable`, `isSpread`, `obviousarr`) are spelled here once.

// Filters and lists

export type FilterOperator = '=' | 'cl' | '>=' | '<=' | '<>'

export interface FilterCondition {
  fieldName: string
  /** "cl" contains; "=" on a choice field matches any of the values joined by ",". */
  operator: FilterOperator
  /** Placeholders such as "$NULL$" or "$THIS_WEEK$" are resolved by the server. */
  value: string
  type?: string
  filterType?: 'AND'
}

export interface FilterGroup {
  type: 'AND' | 'OR'
  filters: FilterCondition[]
  children: FilterGroup[]
  /** Comes from a dashboard chart and goes back to the server as it is. */
  analysisFilters?: unknown
}

export interface ListCategory {
  filterName: string
  choose: boolean
  gClass: string
  filter: FilterGroup
  isDefault?: boolean
  [more: string]: unknown
}

export interface ColumnSort {
  sortField: string
  showName: string
  choose: boolean
  ascending: 'none' | 'true' | 'false'
}

/** One applied filter choice as text. */
export interface FilterLabel {
  key: string
  value: string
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

/** "line" fills the card's width, "view" takes half of it, the empty text is never drawn. */
export type ShowModel = 'line' | 'view' | ''

/** The same layout ready for cards: the cells of all rows in one list. */
export interface CardArea {
  rows: (CardLayoutCell & { g_showModel: ShowModel })[]
  [more: string]: unknown
}

export interface CardCell {
  /** The field's label; "id" on the closing cell. */
  key: string
  /** A list of full addresses for pictures. */
  value?: string | number | string[] | null
  g_showModel: ShowModel
  type?: string
  name?: string
  /** Names the field in the cells of detail lines. */
  field?: string
}

export interface ColumnRecord {
  fieldName: string
  fieldLabel: string
  [more: string]: unknown
}

export interface TableCell extends ColumnRecord {
  g_fieldValue: string | number
  /** The record's id, on the first cell of a row. */
  id?: string
}

/** Field names to their options; a list reply carries several of these. */
export type PickListColors = Record<string, { label: string; color?: string }[]>

/** A record in the reply of a list query: field names to shown values. */
export interface ListRecord {
  id: string
  [field: string]: string | number | null | undefined
}

export type CardRow = readonly CardCell[]
export type TableRow = readonly TableCell[]

/** Each entry has one key: `totalCount`, or the label of a sum. */
export type TotalData = Record<string, string | number>[]

// Settings and rights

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

export interface EntityAuthority {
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

// Layouts

/** Sections and detail lines show their content while this is "false". */
export type Spread = 'true' | 'false'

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
  autoLocation?: boolean
  dynamicScript?: string
  to?: string
  nameField?: string
  showFields?: string
  referenceFilterCondition?: FilterGroup
  allowPhotograph?: boolean
  allowUpload?: boolean
  allowUploadPicture?: boolean
  allowUploadAttachment?: boolean
  allowSelectLabels?: boolean
  /** The stored serial numbers, on the quantity cell of a stock line. */
  text?: string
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
  isSpread: Spread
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
  detailInfoAreas: LayoutArea[]
}

/** The detail part of a layout, with its choices under the names that a layout of its own has. */
export interface DetailEntityLayout extends DetailLayout {
  pickList: LayoutPickList[]
  multi: LayoutMulti[]
  layoutId?: string
}

// Form controls

/** Where a picked picture goes, and whether it got there. */
export interface PictureUpload {
  serverUrl: string
  bucket: string
  urlForSave: string
  policy: string
  signature: string
  isUploadOkay: boolean
}

export interface FileUpload {
  isUploadOkay: boolean
  urlForSave: string
  signature?: string
  valuePath?: string
  fileName?: string
  progress?: number
  type?: string
}

/** False stands for a picture that the server has already. */
export type UploadState = false | PictureUpload | FileUpload

export interface ChoiceOption {
  name: string
  choose: boolean
}

export interface DocumentPart<Stored> {
  g_value: string[]
  g_fieldValue: Stored
  g_valuePicture: UploadState[]
}

/** What a `docComponent` control holds in place of a text. */
export interface DocumentValue {
  docComponentId: string
  content: string
  pictures: DocumentPart<string | string[]>
  files: DocumentPart<string[]>
  labels: { g_value: ChoiceOption[] }
}

export interface FormControl extends LayoutCell {
  /** What is shown; pictures and files are lists of addresses. */
  g_value?: string | number | string[] | DocumentValue
  /** What the server stores. */
  g_fieldValue?: string | number | string[]
  g_valuePicture?: UploadState[]
  g_pickListOptions?: PickListOption[]
  g_multiOptions?: ChoiceOption[]
  /** The chosen records of a reference list, each as "id,label". */
  g_value_list?: string[]
  g_denyEdit?: boolean
  /** Made read-only by a form rule: such a control is still saved. */
  verify_denyEdit?: boolean
  /** Shown; a control without it leaves its section. */
  so?: boolean
  desc?: string
  /** "longitude,latitude" */
  lnglat?: string
  fileSize?: string[]
  /** The cell's own picker filter, beside one that a cascade may set. */
  references?: FilterGroup
  cascade_type?: boolean
  hidden?: boolean
  isSerial?: boolean
  productId?: string
  serialData?: unknown[]
  OAType?: string
}

export interface FormSection {
  id: string
  title: string
  isSpread: Spread
  packUpDetail?: boolean
  /** One and the same list under two names, as both are read. */
  list: FormControl[]
  rows: FormControl[]
}

/** What a field line reports to its page; `index` and `seq` are the field's section and its place there. */
export interface LineCallback<Value = unknown> {
  /** The field's type, or "newAttachment" for upload reports of an attachment line. */
  type: string
  index: number
  seq: number
  value?: Value
  to?: string
  showFields?: string
  nameField?: string
  isEmpty?: boolean
  docType?: 'content' | 'pictures' | 'files' | 'label' | 'fast'
  /** Upload reports: 1 uploads started, 3 one file finished. */
  step?: 1 | 3
  lnglat?: string
}

// Records

/** The content of a document field as a record brings it. */
export interface StoredDocument {
  docComponentId: string
  content: string
  tags?: string
  pictures?: { label: string; fieldValue: string[]; g_valuePicture?: UploadState[] }
  files?: { label: string; fieldValue: string; g_valuePicture?: UploadState[] }
}

export interface EntityField {
  fieldName: string
  /** The shown text; empty when the field has none. */
  label?: string
  fieldValue?: string
  fieldValues?: { label: string; fieldValue: string }[]
  type?: string
  /** Joined by "|||", as is `attFileSizes`. */
  photoFileSizes?: string
  attFileSizes?: string
  charge_OA?: StoredDocument
  report_OA?: StoredDocument
  approve_OA?: StoredDocument
  follow_OA?: StoredDocument
  /** On the id field of a detail line. */
  entityId?: string
}

export interface RelationMenu {
  menuName: string
  name: string
  referenceFieldName?: string
  isUniversalTemplate?: boolean
  num?: number
  choose?: boolean
}

export interface EntityRecordData {
  entityMessage: EntityField[]
  nameField: string
  idFieldName: string
  /** The related lists before they are made into tabs. */
  ReadMenu?: unknown[]
  detail?: { detailMessages: EntityField[][] }
  /** Customer-pool records: 0 can be claimed, anything else released. */
  applyStatus?: number
  sharedUsers?: unknown[]
  isUserShare?: boolean
  isAdmin?: boolean
}

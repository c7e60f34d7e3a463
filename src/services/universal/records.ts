import type { FieldValues, RecordWithDetail, SavedRecord } from '../types.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { needed, optional, type Shape } from '@/core/request/shape.ts'

export interface RepeatCheck {
  isRepeat: boolean
  cover?: boolean
  save?: boolean
  repeatData?: {
    /** The names of the fields to show. */
    title: Record<string, string>
    data: { rrb: { fields: { fieldName: string; fieldLabel: string; label: string; value: string }[] } }[]
  }
}

// Records

/** The content of a document field as a record brings it. */
export interface StoredDocument {
  docComponentId: string
  content: string
  tags?: string
  pictures?: { label: string; fieldValue: string[] }
  files?: { label: string; fieldValue: string }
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
  /** The serial numbers that a quantity counts, and their product; lines have them in fields of their own. */
  serialData?: string
  productId?: string
  charge_OA?: StoredDocument
  report_OA?: StoredDocument
  approve_OA?: StoredDocument
  follow_OA?: StoredDocument
  /** On the id field of a detail line. */
  entityId?: string
}

/** Records of another entity that point at this one. */
export interface RelatedList {
  /** The other entity; "Activity" or "event", "Approval" or "approval" and "Contact" have lists of their own. */
  menuName: string
  name: string
  /** The fields that point here, joined by ",". */
  referenceFieldName: string
  num?: number
}

export interface SharedUser {
  userId: string
  userName: string
  /** The address of a picture. */
  head?: string
}

export interface EntityRecordData {
  entityMessage: EntityField[]
  nameField: string
  idFieldName: string
  ReadMenu?: RelatedList[]
  /** Lines of stock documents hold their serial numbers as JSON text in a field of their own, `serialData`. */
  detail?: { detailMessages: EntityField[][] }
  /** Customer-pool records: 0, false and an empty text can be claimed, anything else released. */
  applyStatus?: number | boolean | string
  sharedUsers?: SharedUser[]
  isUserShare?: boolean
  isAdmin?: boolean
  /** Stock documents can be made void, or confirmed. */
  showToVoid?: boolean
  showConfirmComplete?: boolean
}

const storedDocument: Shape<StoredDocument> = { pictures: optional({ label: '', fieldValue: [] }), files: optional({}) }

export const entityField: Shape<EntityField> = {
  label: optional(''),
  fieldValue: optional(''),
  fieldValues: optional([]),
  charge_OA: optional(storedDocument),
  report_OA: optional(storedDocument),
  approve_OA: optional(storedDocument),
  follow_OA: optional(storedDocument),
}

export const recordShape: Shape<EntityRecordData> = {
  entityMessage: needed([entityField]),
  idFieldName: '',
  nameField: '',
  detail: { detailMessages: [[entityField]] },
  ReadMenu: optional([{ num: 0 }]),
  sharedUsers: optional([]),
  isUserShare: false,
  isAdmin: false,
  showToVoid: false,
  showConfirmComplete: false,
}

export const req_genericEntityGetEntityData = (entity: string, entityId: string) =>
  get<EntityRecordData>('/gw/genericEntity/GetEntityDataV2', { entity, entityId }, recordShape)

export const req_findEntityData = (entityName: string, filters: FilterGroup, queryFields = '') =>
  post<Record<string, string>[]>('/gw/entity/findEntityData', { entityName, filters, queryFields }, {}, [])

/** `force` saves although the server warned of duplicates; so it does in `req_universalEntityUpdate`. */
export const req_add = (entity: string, record: FieldValues, force?: boolean) =>
  post<SavedRecord>('/gw/customentity/add', record, { entity, force_add: force || undefined }, { record_id: '' })

export const req_universalEntityUpdate = (entity: string, record_id: string, record: FieldValues, force?: boolean) =>
  post<SavedRecord>('/gw/customentity/update', record, { entity, record_id, force_update: force || undefined }, { record_id: '' })

export const req_detelt = (entity: string, record_id: string, cascade_delete = '') =>
  post('/gw/customentity/delete', {}, { entity, record_id, cascade_delete })

export const req_addWithDetail = (entityName: string, document: RecordWithDetail) =>
  post<SavedRecord>('/gw/entity/addWithDetail', document, { entityName }, { record_id: '' })

export const req_updateWithDetail = (entityName: string, record_id: string, document: RecordWithDetail) =>
  post<SavedRecord>('/gw/entity/updateWithDetail', document, { entityName, record_id }, { record_id: '' })

/** Users are added and updated here, not as other records; a `userId` names the one to update. */
export const User = (user: FieldValues) => post<SavedRecord>('/gw/user/userAddORUpdate', user, {}, { record_id: '' })

export const checkRepeat = (entityName: string, record: FieldValues) =>
  post<RepeatCheck>('/gw/checking/checkRepeat', record, { entityName }, needed({
    isRepeat: true, cover: false, save: false, repeatData: optional({ title: {}, data: [{ rrb: { fields: [] } }] }),
  }))

export const setRelationTriggerUpdate = (relateId: string, searchEntity: string) =>
  get('/gw/entity/RelationTriggerUpdate', { relateId, searchEntity })

export const GetEntityRelatedMe = (entity: string) => get('/gw/entity/GetEntityRelatedMe', { entity })

export const DelEntityRelatedMe = (record: object) => post('/gw/entity/DelEntityRelatedMe', record)

export const downloadUrl = (file_path: string, attname?: string) =>
  get<{ file_full_path: string }>('/gw/file/download-url', { file_path, attname }, needed())

// Choices and trees

export const getMultiSelectOptions = (query: { entity: string; fields: string }) =>
  get<{ field: string; values: { label: string; value: string }[] }[]>('/gw/metadata/multi', query, [{ values: [] }])

export const getQueryRefEntityData = (query: { entity: string; field: string }) =>
  get('/gw/customizedSystemCtrl/getQueryRefEntityData', query)

export const getTags = (query: object) => get('/gw/tag/GetTags', query)

export const getDictDataSsdb = (dictTypeCode = 'InvoiceType', dictCode?: string) =>
  get<{ dictvalue: string }[]>('/gw/ssdb/GetDictDataSsdb', { dictTypeCode, dictCode }, [])

export const getStatelessDictDataSsdb = getDictDataSsdb

export interface Area {
  area_id: string
  area_name: string
}

export interface Subject {
  subject_id: string
  subject_name: string
}

/** Answers the root area as the first of a list. */
export const root = () => get<Area[]>('/gw/area/root', {}, [])

export const subarea = (parent: string) => get<Area[]>('/gw/area/subarea', { parent }, [])

/** Without a parent, the first level. */
export const subjectData = (type_no: string | number, parent: string) =>
  get<Subject[]>('/gw/subject/data', { type_no, parent }, [])

/** Products hold the id of their class as `subjectId`; a condition for a class finds those of its sub-classes too. */
export interface ProductClass {
  id: string
  name: string
  children: ProductClass[]
}

const productClass: Shape<ProductClass> = { get children(): Shape<ProductClass[]> { return [productClass] } }

export const req_product_class = () => get<ProductClass[]>('/gw/product/classTree', {}, [productClass])

export interface BusinessUnit {
  businessUnitId: string
  /** Empty for a top unit. */
  parentBusinessUnitId: string
  name: string
}

export const req_bizunit_tree = () => get<BusinessUnit[]>('/gw/user/bizunit-tree', {}, [])

export const req_privileges_tree = () => get<{ roleId: string; name: string }[]>('/gw/user/privileges-tree', {}, [])

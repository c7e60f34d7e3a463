/** The id of a record that was saved. */
export interface SavedRecord {
  record_id: string
}

/** Field names to encoded values. */
export type FieldValues = object

export interface RecordWithDetail {
  entityData: FieldValues
  /** One for each line; new lines have no `id`. */
  detailData: FieldValues[]
}

/** The options of a choice field. */
export interface Picklist {
  field: string
  values: { label: string; value: string }[]
}

export interface FieldInfo {
  field: string
  name: string
  /** For example "picture". */
  data_type: string
}

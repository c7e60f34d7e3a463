import type { UploadState } from './uploads.ts'
import type { FilterGroup } from '@/core/condition.ts'
import type { LayoutCell, PickListOption } from '@/services/universal/entities.ts'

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

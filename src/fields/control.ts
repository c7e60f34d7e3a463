import type { CSSProperties } from 'vue'
import type { FilterGroup } from '@/core/condition.ts'
import type { LayoutCell, PickListOption } from '@/services/universal/entities.ts'
import type { CascadeEntry } from '@/services/universal/forms.ts'
import type { TreeNode } from '@/utils/tree.ts'

/** A picture or file of a field, stored or on its way. */
export interface FieldFile {
  /** Where it can be seen. */
  address: string
  /** What records keep of it; empty until it is stored. */
  path: string
  size?: string
  /** Absent once it is stored. */
  upload?: 'running' | 'failed'
  /** How much of it has arrived, in percent. */
  progress?: number
}

/** What a `docComponent` control holds in place of a text. */
export interface DocumentValue {
  docComponentId: string
  content: string
  pictures: FieldFile[]
  files: FieldFile[]
  labels: string[]
}

/** The fields of a record that are shown, by name. Behind the first, which names it, they carry their labels. */
export interface FoundRecord {
  id: string
  [field: string]: string
}

/** One of a level of a tree. */
export interface Branch {
  id: string
  name: string
}

export interface RecordSource {
  /** A page of them; null once the user knows why there is none. */
  find(query: { keyword: string; page: number; group: string }, narrowed?: FilterGroup): Promise<FoundRecord[] | null>
  /** The one with that id, or else with that name, if there is just one; null when nobody can say now. */
  named?(text: string): Promise<FoundRecord | undefined | null>
  /** What stands beside them, to narrow the list. */
  groups?(): Promise<TreeNode[]>
}

/** A field of a record page or a form, with what it holds. */
export interface FormControl extends LayoutCell {
  /** What is shown. */
  g_value?: string | FieldFile[] | DocumentValue
  /** What the server stores of it, where that is a text. */
  g_fieldValue?: string
  /** "longitude,latitude" */
  lnglat?: string
  /** Of a branch that the user chose: the uppermost one, about which the server is asked what follows. Nothing follows from areas. */
  topId?: string
  /** The product of a quantity that counts serial numbers, and these as JSON text. Empty once the product has none. */
  productId?: string
  serialData?: string
  g_pickListOptions?: PickListOption[]
  /** Reads the options of a choice that has none yet. Null when the user knows why there are none. */
  findOptions?: () => Promise<true | null>
  /** The names of a multiple choice. */
  g_multiOptions?: string[]
  /** Absent when the user may change it. What is "settled" is only read, and saved all the same; what is "locked" is not. */
  access?: 'settled' | 'locked'
  /** The server gives it a value when the record is saved. */
  isGenerated?: boolean
  /** Stands in an empty control, in place of the usual request. */
  desc?: string
  /** Its label stands above the value: it has a part of the row only. */
  isStacked?: boolean
  /** Its label has 28 % of the width, and stands above the value where it needs more. */
  isInline?: boolean
  /** Its label is there for screen readers alone. */
  isUnlabelled?: boolean
  /** As the company's designer wants label and value to look. */
  labelStyle?: CSSProperties
  valueStyle?: CSSProperties
  /** Its options lie open, in place of a list that a tap opens. */
  isSpread?: boolean
  /** What is left of a text that is typed. */
  clean?: (text: string, before: string) => string
  /** These stand before and after what is typed, and are no part of it. */
  prefix?: string
  suffix?: string
  /** Something may be stored in it that the user can write, but not read. */
  isUnread?: boolean
  /** A rule hid it. */
  hidden?: boolean
  /** Why it cannot be saved as it is. */
  mistake?: string
  OAType?: string
  /** What the server would have got of it when the form opened. */
  sentBefore?: string
  /** What it got of it last, or never did: no answer came. */
  sentInVain?: string
  /** The field with the chosen record that filled this one, even if that changed nothing. What the user enters is their own. */
  filledBy?: FormControl
  /** It is stored, and the user replaced what a record had filled in: that counts as a change, also back to what was there before. */
  isCorrected?: boolean
  /** Looks the company of that name up in the public register. */
  onLookUp?: (name: string) => Promise<unknown>
  /** The user misses a record among those that are offered, and wants to make it. */
  onAdd?: () => void
  /** Narrows the records that it offers, in the server's own words. */
  offerCondition?: string
  /** The fields that offer only what belongs to the record in this one; absent until the server was asked. */
  narrows?: readonly CascadeEntry[]
  /** Where the records that it offers come from, in place of the server's look-up for the field. */
  records?: RecordSource
  /** The same for what is chosen level by level; the uppermost has no parent. */
  branches?: (parent: string) => Promise<Branch[] | null>
  /** Hears when records are offered for it, and when no longer. What it answers first narrows that offer, in place of the usual. */
  onOffer?: (event: 'open' | 'close') => FilterGroup | undefined | Promise<FilterGroup | undefined>
}

/** What changes when a field gets another value. */
export type FieldValue = Pick<FormControl, 'g_value' | 'g_fieldValue' | 'lnglat' | 'topId' | 'productId' | 'serialData'>

/** What it holds. */
export const contentOf = ({ g_value, g_fieldValue, lnglat, topId, productId, serialData }: FormControl): FieldValue =>
  ({ g_value, g_fieldValue, lnglat, topId, productId, serialData })

/** A conference is chosen as any other record is. */
export const asReference = (control: FormControl): FormControl => control.type === 'conferenceReference'
  ? { ...control, type: 'reference', nameField: 'title', showFields: 'title' }
  : control

export const plainText = (text = ''): FieldValue => ({ g_value: text, g_fieldValue: text })

import type { ApprovalRules } from './approval/approval.ts'
import type { FormPurpose, OpenForm } from './form/openForm.ts'
import type { SaveCheck } from './form/saveForm.ts'
import type { RecordAction } from './menu/index.ts'
import type { RecordPages } from './route/pages.ts'
import type { ResponseData } from '@/core/request/types.ts'
import type { FormControl } from '@/fields/control.ts'
import type { Cause } from '@/form/causes.ts'
import type { Question } from '@/form/references.ts'
import type { SavedRecord } from '@/services/types.ts'
import type { LayoutCell } from '@/services/universal/entities.ts'

/** What differs between the kinds of records that the engine shows and edits. */
export interface RecordFamily {
  routes: RecordPages
  /**
   * What the title bar says in place of the kind of record, and offers: the buttons of the company's rules, and the types of
   * forms that can be shared. Without these it has no buttons.
   */
  header: { title?: string; ruleButtons: boolean; shares: string }
  /** What can be done with a record, in the order of the menu. */
  menu: readonly RecordAction[]
  /** Whose records have the menu button: those of main entities alone, or of all. */
  menuFor: 'mainEntities' | 'all'
  /** The record page shows fields without a value. */
  emptyFields: boolean
  /** Their pages show detail lines, their forms edit them. Else only steps show some, and send none but those that a chosen record brought. */
  hasLines: boolean
  lines: {
    /** Layouts say whether a new record begins with a line, and whether deleting one asks first. Else, as in steps, it always does. */
    switches: boolean
    /** Lines of stock documents count their serial numbers. */
    numbers: boolean
    /** More follows from a record that another one brought into a line. */
    cascadesOn: boolean
  }
  /** A formula of the layout, as the server works it out. */
  formula(text: string, inLine: boolean): string
  approval: ApprovalRules
  /** What else its forms and steps do while they are typed. */
  follow?(form: OpenForm): void
  form: RecordForm
  step: {
    asks: Asks
    demands: Demands
    /** Steps that take a single tap open no page. */
    quick: boolean
  }
}

/** What the server is asked about the record that a reference field holds, by what put it there. */
export type Asks = Partial<Record<Cause, readonly Question[]>>

/**
 * Which required fields a form is not saved without: those that the user may edit; in a new record the locked ones too; the
 * locked ones always. The last two demand nothing that a stored record does not know.
 */
export type Demands = 'editable' | 'new' | 'all'

/** How new records, changes and copies are typed. */
export interface RecordForm {
  asks: Asks
  demands: Demands
  rules: {
    /** What the rules of a layout do: in the first section alone they lock and demand, or they only say what is wrong. */
    effects: 'everywhere' | 'firstSection' | 'messages'
    /** Choices and references are compared by what is stored of them, or by what is shown; several references always by the former. */
    values: 'stored' | 'shown'
  }
  /** What the user may do with a field, where the layout does not say so. */
  accessTo?(cell: LayoutCell, purpose: FormPurpose): Partial<FormControl>
  /** The field whose company can be looked up in the public register. */
  companyName?: string
  /** Scripts of the company react to what is typed. */
  scripts: boolean
  /** Where the layout says so, only the last level of a branch can be chosen. */
  lastLevel: boolean
  /** Changes name the record among its fields, too. */
  sendsId: boolean
  /** Fields that are sent although the user may not edit them. */
  sendsLocked?(control: FormControl, purpose: FormPurpose, inLine: boolean): boolean
  /** Where records have an endpoint of their own. Without an id, the record is new. */
  store?(record: Record<string, string>, id: string): Promise<ResponseData<SavedRecord>>
  /** What has to agree before a record is sent, one after another. */
  beforeSave: readonly SaveCheck[]
  /** The arrow in the title bar asks before it leaves, as the phone's back button does. */
  arrowAsks: boolean
  /** A new record goes into approval by itself. */
  submits: boolean
}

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
   * `title` stands in the title bar in place of the kind of record. The bar offers the buttons of the company's rules, and the
   * types of forms (`shares`) that can be shared.
   */
  header: { title?: string; ruleButtons: boolean; shares: string }
  menu: readonly RecordAction[]
  /** Whether all records have the menu button, or only those of main entities. */
  menuFor: 'mainEntities' | 'all'
  emptyFields: boolean
  /**
   * Whether record pages show detail lines, and forms edit them. Without this, only steps show some, and send none but those
   * that a chosen record brought.
   */
  hasLines: boolean
  lines: {
    /**
     * Layouts say whether a new record begins with a line, and whether deleting one asks first. Without this, and in steps,
     * deleting always asks.
     */
    switches: boolean
    /** The quantity of a product with serial numbers counts these. */
    numbers: boolean
    /** When one record brings another into a line, the server is asked what follows from that one, too. */
    cascadesOn: boolean
  }
  /** Turns a formula of the layout into the one that the server works out. */
  formula(text: string, inLine: boolean): string
  approval: ApprovalRules
  /** Runs once for each form that opens, to listen for changes that mean something in this family alone. */
  follow?(form: OpenForm): void
  form: RecordForm
  step: {
    asks: Asks
    demands: Demands
    /** Steps that take a single tap open no page. */
    quick: boolean
  }
}

/** What the server is asked about a record that comes into a reference, by how it came there. */
export type Asks = Partial<Record<Cause, readonly Question[]>>

/**
 * Required fields without which a form is not saved: those that the user may edit ("editable"); in a new record the locked
 * ones, too ("new"), or always ("all"). Of a stored record, the last two demand only fields that it was read with.
 */
export type Demands = 'editable' | 'new' | 'all'

export interface RecordForm {
  asks: Asks
  demands: Demands
  rules: {
    /** Where rules may lock and demand fields: everywhere, or in the first section only. With "messages", they only say what is wrong. */
    effects: 'everywhere' | 'firstSection' | 'messages'
    /**
     * Whether choices and references are compared by what is stored of them, or by what is shown. Several references are always
     * compared by the former.
     */
    values: 'stored' | 'shown'
  }
  /** What the user may do with a field, where the layout does not say so. */
  accessTo?(cell: LayoutCell, purpose: FormPurpose): Partial<FormControl>
  /** The field whose text can be looked up in the public register of companies. */
  companyName?: string
  /** The company's scripts run in these forms. */
  scripts: boolean
  /** Where the layout says so, only the last level of a branch can be chosen. */
  lastLevel: boolean
  /** Changes name the record among its fields, too. */
  sendsId: boolean
  /** Fields that are sent although the user may not edit them. */
  sendsLocked?(control: FormControl, purpose: FormPurpose, inLine: boolean): boolean
  /** Where records have an endpoint of their own. Without an id, the record is new. */
  store?(record: Record<string, string>, id: string): Promise<ResponseData<SavedRecord>>
  /** Run one after another before a record is sent. Each can stop the save. */
  beforeSave: readonly SaveCheck[]
  /** The arrow in the title bar always asks before it leaves, as the phone's back button does. */
  arrowAsks: boolean
  /** A new record goes into approval by itself. */
  submits: boolean
  /** Nobody can change the record that the form makes. */
  isFinal?(form: OpenForm): boolean
}

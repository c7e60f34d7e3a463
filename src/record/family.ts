import type { Approval, ApprovalRules } from './approval/approval.ts'
import type { RecordContent } from './recordContent.ts'
import type { RecordTab } from './recordTabs.ts'
import type { RelatedRecords } from './relatedRecords.ts'
import type { FormSection } from './sections.ts'
import type { ResponseData } from '@/core/request/types.ts'
import type { FieldValue, FormControl } from '@/fields/control.ts'
import type { ProgressEntry, WorkflowStep } from '@/services/universal/approval.ts'
import type { MappingEntry } from '@/services/universal/forms.ts'
import type { EntityAuthority, EntityLayout, EntitySetting } from '@/services/universal/entities.ts'
import type { EntityField, SharedUser } from '@/services/universal/records.ts'
import type { SavedRecord } from '@/services/types.ts'

/** What differs between the kinds of records that the engine shows and edits. */
export interface RecordFamily {
  routes: { detail: string; form: string; step: string }
  /** What the title bar says in place of the kind of record, and offers: the buttons of the company's rules, and the types of forms that can be shared. */
  header: { title?: string; ruleButtons: boolean; shares: string }
  /** What can be done with a record, in the order of the menu. */
  menu: readonly MenuEntry[]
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
  follow?(form: OpenForm, followUps: FollowUps): void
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

export type Question =
  /** Which records other fields offer from now on. */
  | 'filters'
  /** The same, and which of those other fields take at once. */
  | 'relations'
  /** The values that it brings. */
  | 'mapping'
  /** All that it means for a record that starts with it. */
  | 'mainData'
  /** The detail lines that it brings. */
  | 'lines'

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
  /** Scripts of the company react to what is typed. */
  scripts: boolean
  /** Where the layout says so, only the last level of a branch can be chosen. */
  lastLevel: boolean
  /** Documents with lines are sent whole; else only what changed is. */
  sendsAll: boolean
  /** Changes name the record among its fields, too. */
  sendsId: boolean
  /** Fields that are sent although the user may not edit them. */
  sendsLocked?(control: FormControl, purpose: FormPurpose, inLine: boolean): boolean
  /** What has to agree before a record is sent, one after another. */
  beforeSave: readonly SaveCheck[]
  /** The arrow in the title bar asks before it leaves, as the phone's back button does. */
  arrowAsks: boolean
  /** A new record goes into approval by itself. */
  submits: boolean
}

/** False ends the save, and the user knows why. */
export type SaveCheck = (draft: Draft, form: OpenForm) => Promise<boolean>

/** What is about to be sent. */
export interface Draft {
  /** The record that changes; empty for a new one. The user may choose one that is alike, which the form then overwrites. */
  id: string
  /** The field that holds it. */
  idField: string
  /** All that the form holds, also what did not change. */
  values: Record<string, string>
  /** What is new in it: for a new record, all of these. */
  changes: Record<string, string>
  /** The user saw which records are alike, and saves all the same. */
  isForced?: boolean
}

/** Whether a record page has its menu button over records of these rights. */
export const hasMenu = ({ menuFor }: RecordFamily, rights?: EntityAuthority) => menuFor === 'all' || !!rights?.isMainEntity

export interface MenuEntry {
  id: string
  /** The key of its text, or the text itself. */
  label: string
  when(record: OpenRecord): boolean
  run(record: OpenRecord): unknown
}

/** A record that is shown. Each page has its own, whatever lies above or below it. */
export interface OpenRecord extends Readonly<RecordContent> {
  readonly family: RecordFamily
  readonly entity: string
  readonly id: string
  /** What kind of record it is, in words. */
  readonly title: string
  readonly state: 'loading' | 'shown' | 'failed'
  /** It is asked for again, and no answer has come yet. */
  readonly isOutdated: boolean
  /** Why it could not be shown. */
  readonly failure?: ResponseData
  readonly setting?: EntitySetting
  /** What the user may do with records of this kind. */
  readonly rights?: EntityAuthority
  readonly layout?: EntityLayout
  /** As they are stored. */
  readonly fields: readonly EntityField[]
  /** What happened around it, the newest first. */
  readonly progress: readonly ProgressEntry[]
  /** Its way through the company. */
  readonly steps: readonly WorkflowStep[]
  /** Absent where the company approves no records of this kind. */
  readonly approval?: Approval
  readonly tabs: readonly RecordTab[]
  /** The tab that is open. */
  readonly tab: RecordTab
  /** What it shows beside the record itself. */
  readonly related?: RelatedRecords
  readonly sharedUsers: readonly SharedUser[]
  /** Customer-pool records: 0 can be claimed, anything else released. */
  readonly applyStatus?: number | string
  /** Account actions ask for a verification code first. */
  readonly isAdmin: boolean
  /** Stock documents can be made void, or confirmed. */
  readonly showToVoid: boolean
  readonly showConfirmComplete: boolean
  readonly idFieldName: string
  load(): Promise<boolean>
  /** After a change; what is shown stays until the answer is there. */
  reload(): Promise<boolean>
  /** When it comes back into view: colleagues may have taken it further. */
  catchUp(): void
  openTab(tab: RecordTab): void
}

/** A new record, a stored one, or a new one that starts with what another has. */
export type FormPurpose = 'new' | 'edit' | 'copy'

/** Where a control stands: in the form itself, or in the detail line with that key. */
export interface Place {
  field: string
  line?: string
}

/** What set a change off. The first five are what a form starts with. */
export type Cause =
  | 'owner' | 'default' | 'parent' | 'copied'
  /** The mapping of one of these filled the field. */
  | 'mapped'
  /** A stored record opened; nothing changed. */
  | 'stored'
  /** The user typed it, or a formula or a script did so for them. */
  | 'entered'
  /** The user picked it. Picking the same again counts. */
  | 'chosen'
  | 'mappedByChoice' | 'cascadedByChoice'
  /** It stands in a line that a chosen record brought. */
  | 'brought'

export interface Change extends Place {
  control: FormControl
  cause: Cause
  /** What the field held. */
  before: FieldValue
  /** How many changes led here, each setting off the next; whoever reacts to this one hands on one more. */
  chain: number
  /** All that came with it, where a chosen record brought the line. */
  mapping?: readonly MappingEntry[]
}

/** What an answer does to the form. */
export type Effect = (() => void) | undefined

/** What changes set off: questions to the server, whose answers change the form again. */
export interface FollowUps {
  /**
   * Asks after a while, in which the user may go on typing. What was planned under the same key before is dropped, also
   * when its question is on its way. What got no answer, and says so with null, is asked again once there is a network,
   * at the latest when the form is saved.
   */
  plan(key: string, delay: number, ask: () => Promise<Effect | null>): void
  /** Asks at once what is still to be asked, until nothing follows any more. */
  settle(): Promise<void>
}

/** A detail line that is typed. */
export interface FormLine {
  /** Stays the same wherever the line moves. */
  readonly key: string
  /** Its record; empty until the line is saved. */
  readonly id: string
  readonly controls: readonly FormControl[]
  isOpen: boolean
}

export interface FormLines {
  /** Empty when records of this kind have no lines. */
  readonly entity: string
  readonly title: string
  /** A document without lines is not saved. */
  readonly isDemanded: boolean
  /** The layout wants the user to be asked before a line goes. */
  readonly asksToDelete: boolean
  readonly list: readonly FormLine[]
  /** Returns the new line, as does `copy`. */
  add(): FormLine
  copy(line: FormLine): FormLine
  /** Out of the form; a stored one stays with the server. */
  remove(line: FormLine): void
}

/** A form that is open. Each page has its own, whatever lies above or below it. */
export interface OpenForm {
  readonly family: RecordFamily
  readonly entity: string
  readonly purpose: FormPurpose
  /** The record that is edited or copied; empty for a new one. */
  readonly id: string
  /** What kind of record it is, in words. */
  readonly title: string
  /** The workflow step that it belongs to, if any. */
  readonly step?: FormStep
  readonly state: 'loading' | 'shown' | 'failed'
  /** Why it could not be shown. */
  readonly failure?: ResponseData
  readonly layout?: EntityLayout
  readonly sections: readonly FormSection[]
  readonly lines: FormLines
  /** The field that holds the id of a stored record. */
  readonly idField: string
  load(): Promise<boolean>
  /** Those of the form itself, or of the line with that key. */
  controls(line?: string): readonly FormControl[]
  control(place: Place): FormControl | undefined
  /**
   * The one way in for every change. A text enters as if it had been typed; pickers hand over all that the field holds.
   * The same value again changes nothing, and is reported only when the user chose it.
   */
  change(place: Place, value: FieldValue | string, how?: Partial<Pick<Change, 'cause' | 'chain' | 'mapping'>>): void
  /** What reacts to changes: formulas, rules, scripts, the mapping of chosen records. It ends with the form. */
  onChange(react: (change: Change) => void): void
  readonly registry: Registry
  /** Opens the form of a record that a reference field misses; the field holds it once it is saved. */
  addRecord(place: Place): void
  /** Further checks before a save; they come before those of the family. */
  onSave(check: SaveCheck): void
  save(): Promise<SavedForm | null>
}

/** What the public register of companies knows. */
export interface Registry {
  /** The companies under the name that was looked up. */
  gs_list: readonly ({ id: string } & Record<string, string>)[]
  /** What is known of one of them, and the fields of the form that take it. */
  gs_query_content: readonly { label: string; value: string; zd_name: string }[]
  GS_DEFINE_QUERY(payload: { accountName: string }): Promise<true | null>
  GS_QUERY(payload: { id: string }): Promise<true | null>
  /** Fills the form, and goes back to it. */
  GET_GS_QUERY(): Promise<void>
}

/** A workflow step: a form that comes with all that it holds, and is sent to the workflow. */
export interface FormStep extends Pick<OpenForm, 'entity' | 'title' | 'purpose' | 'id'> {
  /** What was entered is only shown. */
  readonly isFinished: boolean
  readonly layout: EntityLayout
  readonly fields?: readonly EntityField[]
  readonly lines: readonly StoredLine[]
  /** References that a new record starts with. */
  readonly presets: readonly EntityField[]
  send(values: Record<string, string>, lines: readonly object[]): Promise<ResponseData<SavedRecord>>
}

/** A detail line as the server has it. */
export interface StoredLine {
  id: string
  fields: readonly EntityField[]
}

export interface SavedForm {
  id: string
  how: 'created' | 'updated'
}

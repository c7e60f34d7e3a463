import type { RecordContent } from './recordContent.ts'
import type { RecordTab } from './recordTabs.ts'
import type { ResponseData } from '@/core/request/types.ts'
import type { ProgressEntry } from '@/services/universal/approval.ts'
import type { EntityAuthority, EntitySetting } from '@/services/universal/entities.ts'
import type { EntityField, SharedUser } from '@/services/universal/records.ts'

/** What differs between the kinds of records that the engine shows and edits. */
export interface RecordFamily {
  routes: { detail: string; form: string }
  /** What the title bar offers: the buttons of the company's rules, and the types of forms that can be shared. */
  header: { ruleButtons: boolean; shares: string }
  /** What can be done with a record, in the order of the menu. */
  menu: readonly MenuEntry[]
  /** Whose records have the menu button: those of main entities alone, or of all. */
  menuFor: 'mainEntities' | 'all'
  /** The record page shows fields without a value. */
  emptyFields: boolean
}

export interface MenuEntry {
  id: string
  label(record: OpenRecord): string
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
  /** Why it could not be shown. */
  readonly failure?: ResponseData
  readonly setting?: EntitySetting
  /** What the user may do with records of this kind. */
  readonly rights?: EntityAuthority
  /** As they are stored. */
  readonly fields: readonly EntityField[]
  /** What happened around it, the newest first. */
  readonly progress: readonly ProgressEntry[]
  readonly tabs: readonly RecordTab[]
  /** The tab that is open. */
  readonly tab: RecordTab
  readonly sharedUsers: readonly SharedUser[]
  /** Customer-pool records: 0 can be claimed, anything else released. */
  readonly applyStatus?: number | string
  /** Account actions ask for a verification code first. */
  readonly isAdmin: boolean
  readonly idFieldName: string
  load(): Promise<boolean>
  /** After a change; what is shown stays until the answer is there. */
  reload(): Promise<boolean>
  openTab(tab: RecordTab): void
}

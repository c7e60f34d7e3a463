import type { CostLine, FeedKind, Item, Place, RelatedRecord } from './item.ts'
import type { FieldFile } from '@/fields/control.ts'
import type { SentContent } from '@/form/sameContent.ts'
import type { NewEntry } from '@/form/outbox.ts'
import type { Page } from '@/platform/index.ts'
import type { Named } from '@/utils/choosePeople.ts'

/** What users write in any text that colleagues read: comments, opinions and items alike. */
export interface Writing {
  /** Where it is written: what concerns it is said and asked there. */
  page?: Page
  text: string
  /** Who is told of it. `wholeCompany` is one entry, not everybody in it. */
  mentions: Named[]
  pictures: FieldFile[]
  files: FieldFile[]
  /** Finds the new text again if the answer gets lost; absent where a stored one is changed. */
  entry?: NewEntry
}

export interface SentDraft extends SentContent {
  draft: Draft
}

/** An item that is being written or changed. Fields that its kind lacks keep the value that they start with. Times are texts. */
export interface Draft extends Writing {
  entry?: NewEntry<SentDraft>
  kind: FeedKind
  /** Its code in the menu of types. */
  type: string
  title: string
  /** The item that is being changed, as it was. */
  edited?: Item
  /** The item as the server has it; also that of a new one whose costs or history are not stored yet. */
  stored?: {
    id: string
    draft: Draft
    /** The last change, while no answer to it came. */
    sentInVain?: Draft
  }
  /** The cost lines that the server has, as far as this phone knows; absent as long as none were sent. */
  storedCosts?: CostLine[]
  /** The entry that tells in an application's history that it waits for its decision. */
  submission?: NewEntry
  /** The item from which this to-do follows. */
  source?: Item
  /** The second text of reports. */
  plan: string
  tags: string[]
  /** Null where its user has read that the phone does not know it. */
  place?: Place | null
  /** While the phone looks for the place of a visit: what a save waits for. */
  locating?: Promise<Place | null | void>
  customer?: Named
  related?: RelatedRecord
  /** In charge of a task, approves an application, or reviews a report. */
  person?: Named

  /** When a follow-up was done or is due, a vote ends, a notice runs out, or an absence begins. */
  time: string
  endTime: string
  isDone: boolean
  progress: ProgressChoice

  /** "lastWeek", "thisMonth" and the like, or the day; empty while an edited report keeps its own. */
  period: string

  hours: string
  amount: string
  city: string
  costs: CostLine[]
}

/** How far things have come with a customer, or with the related record. */
export interface ProgressChoice {
  steps: Named[]
  chosen?: Named
  isRequired: boolean
  /** The steps could not be loaded. */
  isUnknown?: boolean
  /** The steps are those of the related record's kind. */
  isOfRecord: boolean
}

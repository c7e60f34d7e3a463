import type { FieldFile } from '@/fields/control.ts'
import type { Named } from '@/utils/choosePeople.ts'

/** What a feed lists. Tasks are follow-ups of one type, with a feed of their own. */
export type FeedKind = 'Fresh' | 'Activity' | 'Task' | 'Approval'
export type ItemKind = FeedKind | 'AttendanceAppeal'

/** The entity under which the server keeps the items of a kind. */
export const entityOf = (kind: ItemKind) => kind === 'Task' ? 'Activity' : kind

/** The type of follow-ups that makes a task. */
export const taskType = '4'

export interface Place {
  address: string
  longitude: string
  latitude: string
}

export interface RelatedRecord extends Named {
  /** What the server keeps beside the id, to show it without a look-up. */
  content: string
}

export interface CostLine {
  /** Empty until it is stored. */
  id: string
  name: string
  amount: string
  description: string
}

/** The lists below an item: what colleagues did with it. */
export type EntryList = 'likes' | 'rewards' | 'comments' | 'todos' | 'history'

/**
 * One thing that somebody wrote. Fields that its kind lacks are empty or absent. What only one type has, such as the options of a
 * vote, is added in the folder of that type. Times are texts.
 */
export interface Item {
  kind: ItemKind
  id: string
  /** When the server was asked for it, in milliseconds since the client started. */
  readAt: number
  /** Its code within the kind, as in the menu of types. */
  type: string
  typeName: string
  owner: Named & { picture: string }
  createdBy: Named
  createdOn: string
  /** The summary, in reports. */
  content: string
  /** The second text of reports. */
  plan: string
  pictures: FieldFile[]
  files: FieldFile[]
  /** Names, joined by ",". */
  tags: string
  place?: Place
  customer?: Named
  contact?: Named
  related?: RelatedRecord
  /** The follow-up that it answers. */
  quoted?: Quote
  /** Whom it was shared with, by their ids. */
  sharedWith: string[]
  counts: Record<EntryList, number>
  /** The id of the signed-in user's like. */
  like: string
  /** "1" done or agreed, "0" open, "-1" refused, "2" withdrawn */
  finished: string
  beginTime: string
  endTime: string

  report?: Report

  // Follow-ups and tasks

  principal?: Named
  progress?: Named
  /** The steps of a related record's kind, as JSON text, where the progress is one of them. */
  relatedProgress?: string

  // Applications

  approver?: Named
  hours: string
  amount: string
  city: string
}

export interface Quote {
  id: string
  author: Named & { picture: string }
  createdOn: string
  content: string
}

export interface Report {
  start: string
  end: string
  reviewer?: Named
  isReviewed: boolean
}

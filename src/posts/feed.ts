import type { FeedKind, Item } from './item.ts'
import type { FeedMenu } from '@/services/event/lookups.ts'
import type { Pager } from '@/utils/pager.ts'

/** A list of items of one kind, with what the user chose to see. */
export interface Feed {
  kind: FeedKind
  title: string
  /** The types that its items can have; the user may narrow the list to one, by its code. */
  types: readonly FeedMenu[]
  type: string
  /** "完成" or "待办"; of applications, all, those that the user decides, or those that they made. */
  tab: number
  /** The field by which the newest come first. */
  order: string
  keyword: string
  pager: Pager<Item>
}

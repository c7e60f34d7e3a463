import type { Draft } from './draft.ts'
import type { CostLine, FeedKind, Item } from './item.ts'
import { loadRecordProgress } from './progress.ts'
import { completeRelated } from './related.ts'
import { blankDraft, draftOf, todoOf } from './startDraft.ts'
import { currentPage, navigateTo, type Page } from '@/platform/index.ts'
import type { FeedMenu } from '@/services/event/lookups.ts'
import type { Named } from '@/utils/choosePeople.ts'

/** The page on which items are written takes what it opens with from this field. */
export interface DraftFields {
  draft: Draft
}

/** The address is for reloads, which lose the draft: a new item starts blank then, an edit leads back to the item. */
export function openDraft(draft: Draft) {
  const { kind, type, title, edited } = draft
  navigateTo({ path: '/views/communal/add-communal', query: { entity: kind, type, name: title, id: edited?.id } })
  const page = currentPage.value as Page<DraftFields>
  page.fields.draft = draft
}

type Menu = Pick<FeedMenu, 'menuURL' | 'menuLabel'>

export const writeItem = (kind: FeedKind, { menuURL, menuLabel }: Menu) => openDraft(blankDraft(kind, menuURL, menuLabel))

export const editItem = (item: Item, costs?: readonly CostLine[]) => openDraft(draftOf(item, costs))

export const writeTodo = (source: Item, menu: Menu) => openDraft(todoOf(source, menu))

interface SubjectRecord extends Named {
  entity: string
  /** Whom it belongs to. */
  customer?: Named
}

/** A follow-up or an application about a record. A customer fills the field for the customer; it is no related record. */
export function draftAbout({ entity, customer, ...record }: SubjectRecord, kind: 'Activity' | 'Approval', { menuURL, menuLabel }: Menu): Draft {
  const draft = blankDraft(kind, menuURL, menuLabel)
  const isCustomer = entity === 'Account' || entity === 'AccountPool'
  draft.customer = isCustomer ? record : customer
  if (!isCustomer) draft.related = { ...record, content: '' }
  void completeRelated(draft)
  if (kind === 'Activity') void loadRecordProgress(draft, entity)
  return draft
}

/*
 * Makes the drafts that users write in: blank ones, corrections of an existing item, and to-dos
 * that follow from one. The last two start from `blankDraft`, so its defaults and those of the
 * item type hold wherever the item gives nothing else. What a to-do takes from its source is also
 * the basis of a correction. A correction additionally keeps a copy of its first state, to which
 * later changes are compared.
 */
import { reactive } from 'vue'
import type { Draft, SentDraft } from './draft.ts'
import { type CostLine, entityOf, type FeedKind, type Item } from './item.ts'
import { itemType } from './itemType.ts'
import { stepsIn } from './progress.ts'
import { isCustomerVisit } from './visitPlace.ts'
import { blankWriting } from './writing.ts'
import { storage } from '@/core/storage.ts'
import { writtenKind } from '@/form/entryKinds.ts'
import { NewEntry } from '@/form/outbox.ts'
import type { FeedMenu } from '@/services/event/lookups.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { deepClone } from '@/utils/deepClone.ts'

export function blankDraft(kind: FeedKind, type: string, title: string): Draft {
  const { asksSuperior, start } = itemType({ kind, type })
  // `start` is spread last, so a type can add fields of its own or replace these defaults. The
  // arrays are made anew by each call; no two drafts share them.
  const draft = reactive<Draft>({
    ...blankWriting(),
    kind,
    // Servers send it as a number, too.
    type: String(type),
    title,
    plan: '',
    tags: [],
    person: asksSuperior ? superior() : undefined,
    time: '',
    endTime: '',
    isDone: true,
    progress: { steps: [], isRequired: false, isOfRecord: false },
    period: '',
    hours: '',
    amount: '',
    city: '',
    costs: [],
    ...start?.(),
  })
  // The entry takes the draft itself, so it can only be made once the draft exists.
  draft.entry = new NewEntry<SentDraft>(writtenKind(entityOf(kind)), draft)
  return draft
}

function superior(): Named | undefined {
  // Nobody is proposed unless both the id and the name are stored; before a sign-in there may be
  // no user info at all.
  const { parentUserID, parentUserName } = storage.get('userinfo') ?? {}
  return parentUserID && parentUserName ? { id: parentUserID, name: parentUserName } : undefined
}

/** What an item shares with the to-dos that follow from it. */
const aboutOf = ({ customer, related, place, tags, principal, finished }: Item) =>
  ({ customer, related, place, tags: tags.split(',').filter(Boolean), person: principal, isDone: finished === '1' })

/** An item as its author changes it. */
export function draftOf(item: Item, costs: readonly CostLine[] = []): Draft {
  const { kind, type, typeName, content, report, progress } = item
  // Supplies what the item lacks. Its `entry` was made for this blank draft, so the correction
  // below clears it.
  const blank = blankDraft(kind as FeedKind, type, typeName)
  const recordSteps = stepsIn(item.relatedProgress)
  // Later fields win: `aboutOf` sets the principal as `person`, then a reviewer or an approver
  // takes precedence, and `edit` of the item type has the last word. The clone keeps changes to
  // lists such as `pictures` out of the item that is shown.
  const draft = reactive<Draft>(deepClone({
    ...blank,
    entry: undefined,
    ...aboutOf(item),
    text: content,
    // The approver is told anyway, and may be replaced by another one.
    mentions: item.sharedWith.filter(id => id !== item.approver?.id).map(id => ({ id, name: '' })),
    pictures: item.pictures,
    files: item.files,
    plan: item.plan,
    person: report?.reviewer ?? item.approver ?? item.principal,
    time: kind === 'Approval' ? item.beginTime : item.endTime,
    endTime: item.endTime,
    progress: { ...blank.progress, chosen: progress, isOfRecord: recordSteps.length > 0, steps: recordSteps },
    period: '',
    hours: item.hours,
    amount: item.amount,
    city: item.city,
    costs: [...costs],
    ...itemType(item).edit?.(item),
  }))
  // The copy is taken before anybody writes in the draft. It must stay as it is, since a save
  // finds the user's changes by comparing the draft with it.
  return Object.assign(draft, { edited: item, stored: { id: item.id, draft: copyOf(draft) }, storedCosts: [...costs] })
}

/** A draft as it is now, to tell later what has changed. */
export const copyOf = (draft: Draft): Draft => deepClone({
  ...draft, page: undefined, entry: undefined, submission: undefined, edited: undefined, stored: undefined, storedCosts: undefined,
})

export function todoOf(source: Item, { menuURL, menuLabel }: Pick<FeedMenu, 'menuURL' | 'menuLabel'>): Draft {
  // The source overrides the blank draft here, also in `person` and `isDone`: a source with
  // `finished` "1" gives a to-do that starts as done.
  const draft = Object.assign(blankDraft('Activity', menuURL, menuLabel), aboutOf(source), { source })
  // A visit takes place where its user is, so the place of the source must not be carried over.
  if (isCustomerVisit(draft)) draft.place = undefined
  return draft
}

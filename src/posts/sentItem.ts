import type { Draft } from './draft.ts'
import { taskType } from './item.ts'
import { itemType } from './itemType.ts'
import type { FieldFile } from '@/fields/control.ts'
import { fileMark } from '@/fields/files.ts'
import { mergeEntry } from '@/form/merge.ts'
import { type Named, wholeCompany } from '@/utils/choosePeople.ts'

type Value = string | number | undefined
export type SentItem = Record<string, Value>
type Parts = Record<string, Value | string[]>

const idFieldOf = (kind: Draft['kind']) => kind === 'Approval' ? 'approvalId' : 'activityId'

const pathsOf = (files: readonly FieldFile[]) => files.map(({ path }) => path).filter(Boolean)
const idsOf = (people: readonly Named[]) => people.map(({ id }) => id).filter(id => id !== wholeCompany)

/** What the server gets of a draft, with its lists still apart, to be merged. `now` counts where no time was chosen. */
function partsOf(draft: Draft, now: number): Parts {
  const { kind, type, text, pictures, files, tags, place, related, customer, person } = draft
  const own = Object.entries(itemType(draft).send?.(draft, now) ?? {})
  return {
    content: text,
    photoFileUrl: pathsOf(pictures),
    attachmentFileUrl: pathsOf(files),
    tags,
    ...kind !== 'Approval' && {
      location: place?.address ?? '',
      locationData: place ? `${place.longitude},${place.latitude}` : kind === 'Fresh' ? ',' : '',
    },
    ...kind === 'Fresh' ? { freshType: type, systemTypeCode: '6', finished: '1' } : {
      relateId: related?.id,
      relateRecordContent: related?.content || undefined,
      accountId: customer?.id,
      systemTypeCode: kind === 'Task' ? taskType : type,
    },
    ...kind === 'Approval' && { finished: 0, approverId: person?.id },
    ...Object.fromEntries(own.map(([name, value]) => [name, Array.isArray(value) ? idsOf(value) : value])),
  }
}

const joined = (parts: Parts): SentItem => Object.fromEntries(Object.entries(parts).map(([name, value]) =>
  [name, Array.isArray(value) ? value.join(name.endsWith('FileUrl') ? fileMark : ',') : value]))

export const itemOf = (draft: Draft, now: number) => joined(partsOf(draft, now))

const textsOf = ({ text, plan }: Draft) => ({ text, plan })

/** The server keeps both texts of a report in one value, and votes among the options: they are merged before that value is made. */
const renew = (draft: Draft, before: Draft, stored: Draft): Draft =>
  ({ ...draft, ...mergeEntry(textsOf(before), textsOf(draft), textsOf(stored)), ...itemType(draft).renew?.(draft, stored) })

/** What an edit changes of an item as it is stored by now. All else stays, such as what a colleague wrote meanwhile. */
export function changesOf(draft: Draft, stored: Draft, now: number): SentItem {
  const { id, draft: before } = draft.stored!
  const [start, mine] = [before, draft].map(each => partsOf(renew(each, before, stored), now)) as [Parts, Parts]
  const [item, there] = [joined(mergeEntry(start, mine, partsOf(stored, now))), itemOf(stored, now)]
  const changed = Object.keys(item).filter(name => (item[name] ?? '') !== (there[name] ?? ''))
  // An application that changed waits for its decision again.
  const always = ['content', ...draft.kind === 'Fresh' ? ['freshType'] : ['systemTypeCode'], ...draft.kind === 'Approval' ? ['finished'] : []]
  return { [idFieldOf(draft.kind)]: id, ...Object.fromEntries([...always, ...changed].map(name => [name, item[name] ?? ''])) }
}

/** Whether the stored item has all changes of a draft already. */
export function isStoredIn(stored: Draft, draft: Draft, now: number): boolean {
  const there: SentItem = { ...itemOf(stored, now), [idFieldOf(draft.kind)]: draft.stored!.id }
  return Object.entries(changesOf(draft, stored, now)).every(([name, value]) => value === (there[name as keyof SentItem] ?? ''))
}

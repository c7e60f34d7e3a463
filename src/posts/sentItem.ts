import type { Draft } from './draft.ts'
import { application, post, taskType } from './item.ts'
import { isReport } from './startDraft.ts'
import { sentUploads } from './writing.ts'
import { fileMark } from '@/fields/files.ts'
import { mergeEntry } from '@/form/merge.ts'
import { type Named, wholeCompany } from '@/utils/choosePeople.ts'

export type SentItem = Record<string, string | number | undefined>

const idFieldOf = (kind: Draft['kind']) => kind === 'Approval' ? 'approvalId' : 'activityId'

/** The moment of a picked time, as the server takes it. */
const momentOf = (time: string) => time && String(new Date(time.replaceAll('-', '/')).getTime())

const idsOf = (people: readonly Named[]) => people.map(({ id }) => id).filter(id => id !== wholeCompany).join(',')

/** What the server gets of a draft. Without a time, an item is of `now`. */
export function itemOf(draft: Draft, now: number): SentItem {
  const { kind, text, tags, place } = draft
  return {
    content: text,
    ...sentUploads(draft),
    tags: tags.join(','),
    ...kind !== 'Approval' && {
      location: place?.address ?? '',
      locationData: place ? `${place.longitude},${place.latitude}` : kind === 'Fresh' ? ',' : '',
    },
    ...kind === 'Fresh' ? postOf(draft, now) : { ...relationsOf(draft), ...kind === 'Approval' ? applicationOf(draft) : followUpOf(draft, now) },
  }
}

function postOf(draft: Draft, now: number): SentItem {
  const { type, text, plan, question, vote, notice, person, time } = draft
  const common = { freshType: type, systemTypeCode: '6', finished: '1' }
  if (isReport(draft)) return { ...common, content: JSON.stringify({ plan, sumUp: text }), reportApprover: person?.id }
  if (type === post.question) return { ...common, askUserAndUnit: idsOf(question.asked), askRewardValue: question.reward }
  if (type === post.vote) {
    return {
      ...common,
      voteType: vote.type,
      voteMultLimit: vote.limit,
      votePrivate: vote.isAnonymous ? '1' : '0',
      voteDeadline: momentOf(time),
      voteUserAndUnit: idsOf(vote.voters),
      voteOptions: JSON.stringify(vote.options),
    }
  }
  if (type !== post.notice) return common
  const { duration, range, asksReceipt, receivers } = notice
  const deadline = duration ? String(now + Number(duration) * 24 * 60 * 60 * 1000) : momentOf(time) || String(now)
  return {
    ...common,
    noticeUserAndUnit: idsOf(range),
    noticeIsReceipt: asksReceipt ? '1' : '0',
    noticeReceiptUserAndUnit: asksReceipt ? idsOf(receivers) : '',
    noticeDeadlineSel: duration || deadline,
    noticeDeadline: deadline,
  }
}

const relationsOf = ({ related, customer }: Draft): SentItem =>
  ({ relateId: related?.id, relateRecordContent: related?.content || undefined, accountId: customer?.id })

const followUpOf = ({ kind, type, person, time, isDone, progress, source }: Draft, now: number): SentItem => ({
  systemTypeCode: kind === 'Task' ? taskType : type,
  endTime: momentOf(time) || String(now),
  principalId: person?.id,
  finished: isDone ? '1' : '0',
  ...progress.isOfRecord && { relateEntityTrackProgress: progress.chosen?.id },
  ...source && { relatedActivityId: source.id, reminderMinutes: '' },
})

function applicationOf({ type, person, time, endTime, hours, city, amount }: Draft): SentItem {
  const span = { beginTime: momentOf(time), endTime: momentOf(endTime) }
  return {
    systemTypeCode: type,
    finished: 0,
    approverId: person?.id,
    ...type === application.leave || type === application.overtime ? { ...span, approvalHours: hours } : undefined,
    ...type === application.travel && { ...span, travelCity: city },
    ...Number(type) >= 4 && { approvalAmount: amount },
  }
}

/** What lies in one text, and what stands between it. */
const marks: Record<string, string> = {
  photoFileUrl: fileMark, attachmentFileUrl: fileMark,
  tags: ',', askUserAndUnit: ',', voteUserAndUnit: ',', noticeUserAndUnit: ',', noticeReceiptUserAndUnit: ',',
}

const withLists = (item: SentItem) => Object.fromEntries(Object.entries(item).map(([name, value]) =>
  [name, marks[name] ? String(value ?? '').split(marks[name]).filter(Boolean) : value]))

const textsOf = ({ text, plan }: Draft) => ({ text, plan })

/** Both texts of a report are one value to the server, and so are the options of a vote with what was voted meanwhile. */
function renew(draft: Draft, before: Draft, stored: Draft): Draft {
  const counts = new Map(stored.vote.options.map(({ id, count, percent }) => [id, { count, percent }]))
  return {
    ...draft,
    ...mergeEntry(textsOf(before), textsOf(draft), textsOf(stored)),
    vote: { ...draft.vote, options: draft.vote.options.map(option => ({ ...option, ...counts.get(option.id) })) },
  }
}

/** What an edit changes of an item as it is stored by now. All else stays, such as what a colleague wrote meanwhile. */
export function changesOf(draft: Draft, stored: Draft, now: number): SentItem {
  const { id, draft: before } = draft.stored!
  const there = itemOf(stored, now)
  const [start, mine] = [before, draft].map(each => withLists(itemOf(renew(each, before, stored), now))) as [SentItem, SentItem]
  const merged = mergeEntry(start, mine, withLists(there))
  const item = Object.fromEntries(Object.entries(merged).map(([name, value]) =>
    [name, Array.isArray(value) ? value.join(marks[name]) : value])) as SentItem
  const changed = Object.keys(item).filter(name => (item[name] ?? '') !== (there[name] ?? ''))
  // An application that changed waits for its decision again.
  const always = ['content', ...draft.kind === 'Fresh' ? ['freshType'] : ['systemTypeCode'], ...draft.kind === 'Approval' ? ['finished'] : []]
  return { [idFieldOf(draft.kind)]: id, ...Object.fromEntries([...always, ...changed].map(name => [name, item[name] ?? ''])) }
}

/** Whether a change is in the item that is stored by now. */
export function isStoredIn(stored: Draft, draft: Draft, now: number): boolean {
  const there: SentItem = { ...itemOf(stored, now), [idFieldOf(draft.kind)]: draft.stored!.id }
  return Object.entries(changesOf(draft, stored, now)).every(([name, value]) => value === (there[name as keyof SentItem] ?? ''))
}

import { reactive } from 'vue'
import type { Draft } from './draft.ts'
import { type CostLine, type FeedKind, type Item, post } from './item.ts'
import { stepsIn } from './progress.ts'
import { blankWriting } from './writing.ts'
import { storage } from '@/core/storage.ts'
import type { FeedMenu } from '@/services/event/lookups.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { formatDate } from '@/utils/dates.ts'
import { deepClone } from '@/utils/deepClone.ts'

/** How long a notice can run, in days; for any other time, the user names it. */
export const noticeDurations: Record<string, string> = { 1: '一天', 3: '三天', 7: '一周', 21: '三周', '': '自定义' }

/** What a new report is about, by its type. */
const presentPeriods: Record<string, () => string> = {
  [post.week]: () => 'thisWeek',
  [post.month]: () => 'thisMonth',
  [post.day]: () => formatDate(Date.now()),
}

export const isReport = ({ kind, type }: Pick<Draft, 'kind' | 'type'>) => kind === 'Fresh' && type in presentPeriods

export function blankDraft(kind: FeedKind, type: string, title: string): Draft {
  const isOfReport = isReport({ kind, type })
  return reactive<Draft>({
    ...blankWriting(),
    submission: {},
    kind,
    // Servers send it as a number, too.
    type: String(type),
    title,
    plan: '',
    tags: [],
    person: isOfReport || kind === 'Approval' ? superior() : undefined,
    time: '',
    endTime: '',
    isDone: kind !== 'Task',
    progress: { steps: [], isRequired: false, isOfRecord: false },
    question: { reward: '', asked: [] },
    vote: {
      options: ['0', '1'].map(id => ({ id, content: '', count: 0, percent: '', plac: `选项${Number(id) + 1}` })),
      type: '0',
      limit: '1',
      isAnonymous: false,
      voters: [],
    },
    notice: { duration: '1', range: [], asksReceipt: false, receivers: [] },
    period: isOfReport ? presentPeriods[type]!() : '',
    hours: '',
    amount: '',
    city: '',
    costs: [],
  })
}

/** Reviews reports and decides applications, unless the user names somebody else. */
function superior(): Named | undefined {
  const { parentUserID, parentUserName } = storage.get('userinfo') ?? {}
  return parentUserID && parentUserName ? { id: parentUserID, name: parentUserName } : undefined
}

/** What an item is about, and what follows from it is about too. */
const aboutOf = ({ customer, related, place, tags, principal, finished }: Item) =>
  ({ customer, related, place, tags: tags.split(',').filter(Boolean), person: principal, isDone: finished === '1' })

/** An item as its author changes it. */
export function draftOf(item: Item, costs: readonly CostLine[] = []): Draft {
  const { kind, type, typeName, content, question, vote, notice, report, progress } = item
  const blank = blankDraft(kind as FeedKind, type, typeName)
  const recordSteps = stepsIn(item.relatedProgress)
  const draft = reactive<Draft>(deepClone({
    ...blank,
    ...aboutOf(item),
    text: content,
    // Its approver knows of an application anyway; another one may follow.
    mentions: item.sharedWith.filter(id => id !== item.approver?.id).map(id => ({ id, name: '' })),
    pictures: item.pictures,
    files: item.files,
    plan: item.plan,
    person: report?.reviewer ?? item.approver ?? item.principal,
    time: vote?.deadline ?? (kind === 'Approval' ? item.beginTime : item.endTime),
    endTime: item.endTime,
    progress: { ...blank.progress, chosen: progress, isOfRecord: recordSteps.length > 0, steps: recordSteps },
    question: question ?? blank.question,
    vote: vote ?? blank.vote,
    period: type === post.day ? blank.period : '',
    hours: item.hours,
    amount: item.amount,
    city: item.city,
    costs: [...costs],
  }))
  if (notice) {
    const { duration, range, receivers, deadline } = notice
    const isOffered = duration in noticeDurations
    draft.notice = { duration: isOffered ? duration : '', range, receivers, asksReceipt: receivers.length > 0 }
    draft.time = isOffered ? '' : deadline
  }
  return Object.assign(draft, { edited: item, stored: { id: item.id, draft: copyOf(draft) }, storedCosts: [...costs] })
}

/** A draft as it is now, to tell later what has changed. */
export const copyOf = (draft: Draft): Draft => deepClone({ ...draft, edited: undefined, stored: undefined, lost: undefined, storedCosts: undefined })

/** Visits have the place where they were, which nobody can choose. */
export const isCustomerVisit = ({ title }: Pick<Draft, 'title'>) => title === '拜访'

/** What is to be done about an item. */
export function todoOf(source: Item, { menuURL, menuLabel }: Pick<FeedMenu, 'menuURL' | 'menuLabel'>): Draft {
  const draft = Object.assign(blankDraft('Activity', menuURL, menuLabel), aboutOf(source), { source })
  if (isCustomerVisit(draft)) draft.place = undefined
  return draft
}

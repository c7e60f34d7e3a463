import { clockSetBy, hasClock, isMadeBy, isMadeSince, knowsClock, learnClock, serverTime } from './serverClock.ts'
import { isUnanswered, ResponseData, unsent } from '@/core/request/types.ts'
import { isVisit, onSessionReset } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { actionSheet, notice, whileLoading } from '@/platform/index.ts'

/*
 * What happens when an answer is lost: nobody knows whether the server stored what it was sent. The next try finds out first,
 * and goes on from there.
 * - A new entry is looked for among those that its user made since. Whoever sends says how one of its kind is found and
 *   read; all else is here.
 * - What changes a stored entry is not looked for: that one is read before each change, and `merge.ts` sees what arrived.
 * - New lines of a document are new entries, too. They are found among those of the document, in `sentLines.ts`.
 */

export interface FoundEntry {
  id: string
  /** By the server's clock. Without it, the entry counts as made since it was sent. */
  createdOn?: string
  /** Its first words, where it does not hold what was sent: somebody may have corrected it since. */
  otherWords?: string
}

export interface EntryKind<Content> {
  /** What this user made since then, by the server's clock; the newest first. Where nobody corrects entries, those alone that hold what was sent. */
  find(sent: Content, since: string): Promise<ResponseData<readonly FoundEntry[]>>
  /** Looks closer at one of them, where the list does not show what it holds; null when it is none of theirs. */
  read?(entry: FoundEntry, sent: Content): Promise<ResponseData<FoundEntry | null>>
  /** Goes out by itself: the user does not wait for it. */
  isBeside?: boolean
}

/** What became of a new entry so far. It lies beside what the user typed, and may be stored with it. */
export interface Attempt<Content> {
  /** What was sent last, while nobody knows whether it arrived. */
  lost?: LostEntry<Content>
  /** The ids of entries that are not this one. They may be what another attempt has lost. */
  strangers?: readonly string[]
}

/** Times are the phone's. */
interface LostEntry<Content> {
  content: Content
  sentAt: number
  endedAt: number
  /** The server said that it is stored, but not under which id. */
  isStored?: boolean
}

export interface Arrival<Content> {
  id: string
  content: Content
}

export const unreadable = '内容已经保存，但暂时无法读取，请稍后再试'

/** A server that answers too late may still store what it was sent. */
const patience = 60_000
const day = 24 * 60 * 60_000

/** The ids of entries that cannot be a lost one, since it is known who sent them. */
const known = new Set<string>()
onSessionReset(() => known.clear())

/**
 * Looks what became of an entry without an answer. Undefined when there is none, or it did not arrive: then it can go out. Null
 * when nobody can say now, and the user knows that. With `isUncorrected`, it finds only what is stored as it was sent, and asks
 * the user nothing: whoever looks for several entries begins with those.
 */
export async function findArrived<Content>(
  attempt: Attempt<Content>, kind: EntryKind<Content>, isUncorrected = false,
): Promise<Arrival<Content> | null | undefined> {
  const { lost } = attempt
  if (!lost) return undefined
  let isBlank: boolean | undefined
  // If somebody has set the phone's clock since it learnt the server's, the entry may seem older than the try: then a day more
  // is searched.
  const mayBeOlder = hasClock() && !knowsClock() && !isUncorrected
  for (const since of mayBeOlder ? [lost.sentAt, lost.sentAt - day] : [lost.sentAt]) {
    const look = () => lookFor(attempt, kind, lost.content, since)
    const found = await (kind.isBeside ? look() : whileLoading('正在核对', look))
    if (!found.success) return tell(found.msg)
    isBlank ||= found.isBlank
    const entries = isUncorrected ? found.data.filter(isEqual) : found.data
    const entry = certainOf(entries, lost) ?? await askWhich(doubtfulOf(entries, lost))
    if (entry === null) return null
    if (entry) return arrive(attempt, lost, entry)
    attempt.strangers = [...attempt.strangers ?? [], ...entries.map(({ id }) => id)]
  }
  if (isUncorrected) return undefined
  if (lost.isStored) return tell(unreadable)
  // An answer without data may stand for an empty list, or for a server in trouble.
  if (isBlank && !kind.isBeside && await actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存') === null) return null
  attempt.lost = undefined
  return undefined
}

async function lookFor<Content>(
  { strangers }: Attempt<Content>, kind: EntryKind<Content>, content: Content, since: number,
): Promise<ResponseData<readonly FoundEntry[]>> {
  const found = await kind.find(content, serverTime(since))
  if (!found.success) return found
  const entries = found.data.filter(({ id, createdOn }) =>
    !known.has(id) && !strangers?.includes(id) && (!createdOn || isMadeSince(createdOn, since)))
  const replies = await Promise.all(entries.map(entry => kind.read?.(entry, content) ?? new ResponseData<FoundEntry>().setData(entry)))
  const failed = replies.find(({ success }) => !success)
  return failed ? failed as ResponseData<never> : found.setData(replies.flatMap(({ data }) => data ?? []))
}

const isEqual = ({ otherWords }: FoundEntry) => otherWords === undefined

/** Made between the tap and a while after it failed. */
const isInTime = ({ sentAt, endedAt }: LostEntry<unknown>) => ({ createdOn }: FoundEntry) =>
  !createdOn || isMadeSince(createdOn, sentAt) && isMadeBy(createdOn, endedAt + patience)

/** The oldest that fits: later ones may be what other forms have lost. */
const certainOf = (entries: readonly FoundEntry[], lost: LostEntry<unknown>) =>
  lost.isStored ? entries.find(isEqual) : entries.filter(isEqual).findLast(isInTime(lost))

/** Those about which only the user can say whether one is it. Where nobody knows the server's time, that is the newest. */
function doubtfulOf(entries: readonly FoundEntry[], lost: LostEntry<unknown>): FoundEntry[] {
  const others = entries.filter(entry => !isEqual(entry))
  const setBy = clockSetBy()
  const unset = { ...lost, sentAt: lost.sentAt - setBy, endedAt: lost.endedAt - setBy }
  const doubtful = [...entries.filter(isEqual).slice(0, 1), ...others.filter(entry => isInTime(lost)(entry) || isInTime(unset)(entry))]
  return doubtful.length || hasClock() ? doubtful : others.slice(0, 1)
}

/** Undefined when it is none of them, null when the user did not say. */
async function askWhich(entries: readonly FoundEntry[]): Promise<FoundEntry | null | undefined> {
  for (const entry of entries) {
    const { createdOn = '', otherWords = '' } = entry
    const question = isEqual(entry)
      ? `已有一条相同的内容，创建于 ${createdOn}，是它吗？`
      : `${createdOn && `${createdOn} 创建的`}“${otherWords.slice(0, 40)}”是刚才提交的内容吗？同事可能已经修改过它。`
    const answer = await actionSheet(['是，就是刚才那条', isEqual(entry) ? '不是，再保存一条' : '不是'], `刚才没有收到服务器的答复。${question}`)
    if (answer === null) return null
    if (answer === 0) return entry
  }
  return undefined
}

function arrive<Content>(attempt: Attempt<Content>, lost: LostEntry<Content>, { id, createdOn }: FoundEntry): Arrival<Content> {
  const { content, sentAt, endedAt, isStored } = lost
  known.add(id)
  if (createdOn) learnClock(createdOn, sentAt, isStored ? endedAt : endedAt + patience)
  attempt.lost = undefined
  return { id, content }
}

/** Sends a new entry that can be changed later. Its id is empty only while the server cannot say what it stored. */
export async function sendNew<Content>(
  attempt: Attempt<Content>, kind: EntryKind<Content>, content: Content, send: () => Promise<ResponseData>,
): Promise<ResponseData & { id: string }> {
  const reply = await transmit(attempt, kind, content, send)
  return Object.assign(reply, { id: reply.success ? idIn(reply) || await findUnnamed(attempt, kind) : '' })
}

/** The server has said that it is stored: there is no need to ask the user. */
async function findUnnamed<Content>(attempt: Attempt<Content>, kind: EntryKind<Content>): Promise<string> {
  const lost = attempt.lost!
  const { success, data } = await lookFor(attempt, kind, lost.content, lost.sentAt)
  const entry = success && certainOf(data, lost)
  return entry ? arrive(attempt, lost, entry).id : ''
}

/** Sends what nobody changes later, such as a comment. */
export async function sendOnce<Content>(
  attempt: Attempt<Content>, kind: EntryKind<Content>, content: Content, send: () => Promise<ResponseData>,
): Promise<ResponseData> {
  const arrived = await findArrived(attempt, kind)
  if (arrived === null) return unsent()
  if (!arrived) {
    const reply = await transmit(attempt, kind, content, send)
    if (reply.success) attempt.lost = undefined
    return reply
  }
  await tellUnsaved(arrived, content)
  return new ResponseData().setData(null)
}

export async function tellUnsaved<Content>(arrived: Arrival<Content>, content: Content) {
  if (JSON.stringify(arrived.content) !== JSON.stringify(content)) await notice('之前提交的内容已经保存，此后的修改没有保存')
}

async function transmit<Content>(attempt: Attempt<Content>, kind: EntryKind<Content>, content: Content, send: () => Promise<ResponseData>) {
  const sentAt = Date.now()
  const reply = await send()
  const endedAt = Date.now()
  const isStored = reply.success && !idIn(reply)
  attempt.lost = isStored || isUnanswered(reply) ? { content, sentAt, endedAt, isStored } : undefined
  if (reply.success && !isStored) {
    known.add(idIn(reply))
    // Visitors are not told when something was made.
    if (!knowsClock() && !isVisit()) void readClock(kind, content, idIn(reply), sentAt, endedAt)
  }
  return reply
}

const idIn = ({ data }: ResponseData): string => {
  const { record_id, entityId } = data as { record_id?: string; entityId?: string } ?? {}
  return record_id || entityId || ''
}

/** Learns the server's time from the first entry that is made after a start. */
async function readClock<Content>(kind: EntryKind<Content>, content: Content, made: string, sentAt: number, answeredAt: number) {
  const { success, data } = await kind.find(content, serverTime(sentAt - day))
  const createdOn = success && data.find(({ id }) => id === made)?.createdOn
  if (createdOn) learnClock(createdOn, sentAt, answeredAt)
}

import { isMadeBy, knowsClock, learnClock, serverTime } from './serverClock.ts'
import { isUnanswered, ResponseData, unsent } from '@/core/request/types.ts'
import { isVisit, onSessionReset } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { actionSheet, notice, whileLoading } from '@/platform/index.ts'

/*
 * What happens when an answer is lost: nobody knows whether the server stored what it was sent. The next try finds out first,
 * and goes on from there.
 * - A new entry is looked for. Whoever sends says how one of its kind is found; all else is here.
 * - What changes a stored entry is not looked for: that one is read before each change, and `merge.ts` sees what arrived.
 * - New lines of a document are new entries, too. They are found among those of the document, in `record/form/sentLines.ts`.
 */

/** An entry that the server has. */
export interface FoundEntry {
  id: string
  /** In the server's words. Without it, no other entry can read the same. */
  createdOn?: string
}

/** How entries of one kind are found again. */
export interface EntryKind<Content> {
  /** Those of this user that hold what was sent, and were made since then by the server's clock; the newest first. */
  find(sent: Content, since: string): Promise<ResponseData<readonly FoundEntry[]>>
  /** Looks closer at one of them, where the list does not show all that was sent. */
  holds?(id: string, sent: Content): Promise<ResponseData<boolean>>
  /** Goes out by itself: the user does not wait for it. */
  isBeside?: boolean
}

/** What became of a new entry so far. It lies beside what the user typed, and may be stored with it. */
export interface Attempt<Content> {
  /** What went out last, while nobody knows where it is. Times are the phone's. */
  lost?: {
    content: Content
    sentAt: number
    endedAt: number
    /** The server said that it is stored, but not as what. */
    isStored?: boolean
  }
}

export interface Arrival<Content> {
  id: string
  /** As it was sent; the user may have typed since. */
  content: Content
}

/** A server that answers too late may still store what it was sent. */
const patience = 60_000
const day = 24 * 60 * 60_000

/** Entries that are no lost ones: an answer named them, or the user said so. */
const others = new Set<string>()
onSessionReset(() => others.clear())

/**
 * Looks what became of an entry without an answer. Undefined when there is none, or it did not arrive: then it can go out.
 * Null when nobody can say now, and the user knows that.
 */
export async function findArrived<Content>(attempt: Attempt<Content>, kind: EntryKind<Content>): Promise<Arrival<Content> | null | undefined> {
  const { lost } = attempt
  if (!lost) return undefined
  const { content, sentAt, endedAt, isStored } = lost
  const look = () => findEqual(kind, content, sentAt)
  const { success, data: entries, msg, isBlank } = await (kind.isBeside ? look() : whileLoading('正在核对', look))
  if (!success) return tell(msg)

  for (const { id, createdOn } of entries) {
    const isLost = isStored || !createdOn || isMadeBy(createdOn, endedAt + patience) || await askWhether(createdOn)
    if (isLost === null) return null
    others.add(id)
    // The lost one would be newer than all that follow.
    if (!isLost) break
    if (isStored && createdOn) learnClock(createdOn, sentAt, endedAt)
    attempt.lost = undefined
    return { id, content }
  }
  if (isStored) return tell('内容已经保存，但暂时无法读取，请稍后再试')
  // Without data, a list may be empty, or the server is not itself.
  if (isBlank && !kind.isBeside && await actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存') === null) return null
  attempt.lost = undefined
  return undefined
}

async function findEqual<Content>(kind: EntryKind<Content>, content: Content, sentAt: number): Promise<ResponseData<readonly FoundEntry[]>> {
  const found = await kind.find(content, serverTime(sentAt))
  if (!found.success) return found
  const entries = found.data.filter(({ id }) => !others.has(id))
  const looks = await Promise.all(entries.map(({ id }) => kind.holds?.(id, content)))
  const failed = looks.find(look => look && !look.success)
  return failed ? failed as ResponseData<never> : found.setData(entries.filter((_entry, index) => looks[index]?.data ?? true))
}

/** An equal entry may be older than the lost one, or another phone's: only the user can tell. Null when they did not. */
async function askWhether(createdOn: string): Promise<boolean | null> {
  const answer = await actionSheet(['是，就是刚才那条', '不是，再保存一条'], `刚才没有收到服务器的答复。已有一条相同的内容，创建于 ${createdOn}，是它吗？`)
  return answer === null ? null : answer === 0
}

/** Sends a new entry that can be changed later. Its id is empty only while the server cannot say what it stored. */
export async function sendNew<Content>(
  attempt: Attempt<Content>, kind: EntryKind<Content>, content: Content, send: () => Promise<ResponseData>,
): Promise<ResponseData & { id: string }> {
  const reply = await transmit(attempt, kind, content, send)
  const id = reply.success ? idIn(reply) || (await findArrived(attempt, kind))?.id : undefined
  return Object.assign(reply, { id: id ?? '' })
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

/** What was typed after the entry went out is in no entry. */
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
    others.add(idIn(reply))
    // People outside are told no times.
    if (!knowsClock() && !isVisit()) void readClock(kind, content, idIn(reply), sentAt, endedAt)
  }
  return reply
}

/** Servers name it in two ways. */
const idIn = ({ data }: ResponseData): string => {
  const { record_id, entityId } = data as { record_id?: string; entityId?: string } ?? {}
  return record_id || entityId || ''
}

/** The first entry that is made after a start tells the server's time. */
async function readClock<Content>(kind: EntryKind<Content>, content: Content, made: string, sentAt: number, answeredAt: number) {
  const { success, data } = await kind.find(content, serverTime(sentAt - day))
  const createdOn = success && data.find(({ id }) => id === made)?.createdOn
  if (createdOn) learnClock(createdOn, sentAt, answeredAt)
}

import { markRaw } from 'vue'
import type { EntryKind, ListedEntry } from './entryKinds.ts'
import { claim, entries, follow, forget, hasPage, keep, lookFor, nameOf, type SentEntry, tellStored } from './lostEntries.ts'
import { isAlike, isEqual, type SentContent } from './sameContent.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { isLost, isUnanswered, ResponseData, unsent } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { actionSheet, currentPage, type Page, pause, toast } from '@/platform/index.ts'

/*
 * Without an answer, nobody knows whether the server has stored a new entry. It is looked for at once then, until the server
 * says; for whoever sent it, the answer only came late. What the user had before is noted with the first change in a form, by
 * ids: whatever else of theirs is there afterwards is new.
 * - What changes a stored entry is not looked for: that one is read before each change, and `merge.ts` sees what arrived.
 * - New lines of a document are found among those of the document, in `sentLines.ts`.
 */

export interface Arrival<Content> {
  id: string
  content: Content
}

/** A new entry that somebody is typing. */
export interface NewEntry<Content extends SentContent = SentContent> {
  readonly kind: EntryKind
  /** Notes what the user has of its kind already. Called with each change; nobody waits for it. */
  begin(): Promise<void>
  /**
   * What became of the last try, where that was not clear so far. Undefined when the entry has to go out; null when nobody can
   * say now, and the user knows that.
   */
  findArrived(): Promise<Arrival<Content> | undefined | null>
  /** A failure says that the entry is not there, as far as anybody can tell; or that its page is gone, and the user is told elsewhere. */
  send(content: Content, transmit: () => Promise<ResponseData>): Promise<SentReply>
}

export interface SentReply extends ResponseData {
  /** Empty where the server did not say it: `findArrived` finds it then. */
  id: string
  /** The answer got lost: the user may have gone on typing since. */
  isLate?: boolean
}

export const changedSince = '之前提交的内容已经保存，请再次提交此后的修改'
export const unreadable = '内容已经保存，但暂时无法读取，请稍后再试'

/** What was there as somebody began. All that one form makes of a kind shares it. */
export interface Earlier {
  /** Where they type. */
  page?: Page
  /** What they had of that kind, the newest first. */
  list?: readonly ListedEntry[]
  note(): Promise<void>
}

export function earlierOf(kind: EntryKind): Earlier {
  let noting: Promise<void> | undefined
  const earlier: Earlier = {
    list: kind.isSingle ? [] : undefined,
    async note() {
      earlier.page ??= currentPage.value
      if (!earlier.list) await (noting ??= ask())
    },
  }

  async function ask() {
    const reply = await quietly(() => kind.list())
    if (isLost(reply)) noting = undefined
    else if (reply.success && !reply.isBlank) earlier.list = reply.data
  }

  return earlier
}

export function newEntry<Content extends SentContent = SentContent>(kind: EntryKind, earlier = earlierOf(kind)): NewEntry<Content> {
  /** The last try, as long as nobody knows whether it is stored, or under which id. */
  let last: SentEntry<Content> | undefined

  return markRaw({
    kind,
    begin: earlier.note,

    async findArrived() {
      const sent = last
      const id = sent && await askAgain(sent)
      if (!sent || !id) return id === null ? null : undefined
      forget(sent)
      last = undefined
      return { id, content: sent.content }
    },

    async send(content: Content, transmit: () => Promise<ResponseData>) {
      // Nothing was typed in a copy; elsewhere, there may have been no network.
      await Promise.race([earlier.note(), pause(2000)])
      const twin = await findTwin(kind, content)
      if (twin !== undefined) return named(twin === null ? unsent() : answerOf(twin))
      const former = last
      if (former) forget(former)
      const { page, list: before } = earlier
      const sent = last = keep<SentEntry<Content>>({ key: Math.random(), kind, content, before, page })
      const delivery = deliver(sent, transmit)
      sent.outcome = delivery
      const reply = await delivery
      if (reply.id || !reply.success && !entries.has(sent)) last = undefined
      // The server may have been at work on the first try all the time.
      if (former && reply.id && kind.isKept) {
        void follow(keep({ ...former, told: 'repeated', before: former.before && [...former.before, { id: reply.id }] }))
      }
      return reply
    },
  })
}

async function deliver(sent: SentEntry, transmit: () => Promise<ResponseData>): Promise<SentReply> {
  const reply = await transmit()
  const isLate = isUnanswered(reply)
  if (isLate) tellLooking()
  else if (!reply.success) forget(sent)
  if (!isLate && !reply.success) return named(reply)

  const id = isLate ? await lookFor(sent) : claim(sent, idIn(reply))
  if (hasPage(sent.kind) && sent.page?.opened === false) {
    // What usually comes next would appear on another page.
    void follow(sent)
    return named(unsent())
  }
  if (typeof id === 'string') {
    forget(sent)
    return Object.assign(named(isLate ? answerOf(id) : reply), { isLate })
  }
  if (id === undefined) sent.told = 'missing'
  void follow(sent)
  return named(unsent(id === null ? '暂时查不到是否已经保存，再次提交时会先核对' : `${nameOf(sent.content)}没有保存，请再次提交`))
}

/** It also takes the place of the loading indicator: nobody has to stay. */
export const tellLooking = () => toast('没有收到服务器的答复，正在核对是否已经保存', 3000)

/** A reply in the server's own manner. */
const answerOf = (id: string) => new ResponseData().setData({ record_id: id, entityId: id })

const named = (reply: ResponseData) => Object.assign(reply, { id: idIn(reply) })

const idIn = ({ data }: ResponseData): string => {
  const { record_id, entityId } = data as { record_id?: string; entityId?: string } ?? {}
  return record_id || entityId || ''
}

/** The server may have been at work when it was asked last. Where it does not tell, whoever taps again decides. */
async function askAgain(sent: SentEntry): Promise<string | undefined | null> {
  const id = sent.id || await lookFor(sent)
  if (id) return id
  if (sent.id === '') return tell(unreadable)
  return id === undefined || await actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存') !== null ? undefined : null
}

/**
 * Whoever leaves a page before it is known what became of an entry, and types the same again, may want it only once. The id of the
 * stored one then; undefined when the new one has to go out, null when the user did not say.
 */
async function findTwin({ entity, isKept }: EntryKind, content: SentContent): Promise<string | undefined | null> {
  for (const other of [...entries].filter(({ kind, page }) => isKept && kind.entity === entity && page !== currentPage.value)) {
    if (!other.told && other.id === undefined) toast('正在核对之前提交的内容', 5000)
    other.isAwaited = isAlike(other.content, content)
    await other.outcome
    if (!other.isAwaited) continue
    const id = await askAgain(other)
    const choice = id && await actionSheet(['不再保存', '再保存一条'], `${nameOf(content)}刚才已经保存`)
    other.isAwaited = false
    if (id === null || choice === null) return null
    forget(other)
    if (choice === 0) return id
  }
  return undefined
}

/** For what cannot be changed here once it is stored. */
export async function tellUnsaved<Content extends SentContent>({ kind }: NewEntry<Content>, { id, content }: Arrival<Content>, now: Content) {
  if (!isEqual(content, now)) await tellStored(kind, id, '之前提交的内容已经保存，此后的修改没有保存')
}

/** Sends what nobody changes later, such as a comment. */
export async function sendOnce<Content extends SentContent>(
  entry: NewEntry<Content>, content: Content, transmit: () => Promise<ResponseData>,
): Promise<ResponseData> {
  const arrived = await entry.findArrived()
  if (arrived === null) return unsent()
  if (!arrived) return entry.send(content, transmit)
  await tellUnsaved(entry, arrived, content)
  return answerOf(arrived.id)
}

import { markRaw } from 'vue'
import type { EntryKind } from './entryKinds.ts'
import { type Before, entries, follow, forget, keep, lookFor, nameOf, type SentEntry, settle, tellStored } from './lostEntries.ts'
import { isRepeated, type SentContent } from './sameContent.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { isUnanswered, ResponseData, unsent } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { actionSheet, rememberPage, toast } from '@/platform/index.ts'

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
  /** A failure says that the entry is not there, as far as anybody can tell. */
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

/** What the user has of a kind as they begin. Whatever one form makes of a kind shares it. */
export interface Earlier {
  before?: Before
  note(): Promise<void>
}

export function earlierOf(kind: EntryKind): Earlier {
  let noting: Promise<void> | undefined
  const earlier: Earlier = {
    before: kind.isSingle ? { ids: [] } : undefined,
    note: async () => earlier.before ? undefined : noting ??= ask(),
  }

  async function ask() {
    const { success, data } = await quietly(() => kind.list())
    if (success) earlier.before = { ids: data.map(({ id }) => id), since: data[0]?.createdOn }
    else noting = undefined
  }

  return earlier
}

export function newEntry<Content extends SentContent = SentContent>(kind: EntryKind, earlier = earlierOf(kind)): NewEntry<Content> {
  let last: SentEntry<Content> | undefined

  return markRaw({
    kind,
    begin: earlier.note,

    async findArrived() {
      const sent = last
      if (!sent) return undefined
      const id = await askAgain(sent)
      if (id === null) return null
      forget(sent)
      last = undefined
      return id ? { id, content: sent.content } : undefined
    },

    async send(content: Content, transmit: () => Promise<ResponseData>) {
      const twin = await findTwin(kind, content)
      if (twin === null) return named(unsent())
      if (twin) return named(answerOf(twin))
      const { before } = earlier
      const sent = last = keep({ key: Math.random(), kind, content, before, isLeft: leaving() })
      if (!before) void earlier.note().then(() => { sent.before = earlier.before && { ...earlier.before, isLate: true } })
      const delivery = deliver(sent, transmit)
      sent.outcome = delivery
      const reply = await delivery
      const isClear = reply.id || !entries.has(sent) && sent.id === undefined
      if (isClear) last = undefined
      return reply
    },
  })
}

function leaving() {
  const isStillHere = rememberPage()
  return () => !isStillHere()
}

async function deliver(sent: SentEntry, transmit: () => Promise<ResponseData>): Promise<SentReply> {
  const reply = await transmit()
  if (reply.success) {
    settle(sent, idIn(reply))
  } else if (isUnanswered(reply)) {
    tellLooking()
    const id = await lookFor(sent)
    if (id) return Object.assign(named(answerOf(id)), { isLate: true })
    void follow(sent, true)
    return named(unsent(id === null ? '暂时查不到是否已经保存，再次提交时会先核对' : `${nameOf(sent.content)}没有保存，请再次提交`))
  } else {
    forget(sent)
  }
  return named(reply)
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
  if (sent.id) return sent.id
  const id = await lookFor(sent)
  if (id) return id
  if (sent.id === '') return tell(unreadable)
  return id === undefined || await actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存') !== null ? undefined : null
}

/**
 * Whoever leaves a page before the answer comes, and types the same again, may want it only once. The id of the stored one then;
 * undefined when it has to go out, null when the user did not say.
 */
async function findTwin({ entity }: EntryKind, content: SentContent): Promise<string | undefined | null> {
  const twin = [...entries].find(sent => sent.isLeft() && sent.kind.entity === entity && isRepeated(sent.content, content))
  if (!twin) return undefined
  toast('正在核对之前提交的相同内容', 5000)
  await twin.outcome
  const id = await askAgain(twin)
  const choice = id && await actionSheet(['不再保存', '再保存一条'], `${nameOf(content)}刚才已经保存`)
  if (id === null || choice === null) return null
  forget(twin)
  return choice === 0 ? id : undefined
}

/** For what cannot be changed here once it is stored. */
export async function tellUnsaved<Content extends SentContent>({ kind }: NewEntry<Content>, { id, content }: Arrival<Content>, now: Content) {
  if (!isRepeated(content, now)) await tellStored({ kind }, id, '之前提交的内容已经保存，此后的修改没有保存')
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

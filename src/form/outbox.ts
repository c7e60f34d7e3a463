import { markRaw } from 'vue'
import { askAt, tellAt } from './atPage.ts'
import { type EntryKind, kindOf, type ListedEntry } from './entryKinds.ts'
import { nameOf, tellLooking, tellStored, tellUnsaved, unreadable, untilIdle } from './entryNews.ts'
import type { Form } from './form.ts'
import { holdsContent, isAlike, isEqual, type SentContent, storedWords } from './sameContent.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { failure, isLost, isUnanswered, ResponseData, unsent } from '@/core/request/types.ts'
import { onSessionReset, presentCredentials, rememberUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { actionSheet, notice, pause, toast, untilGone } from '@/platform/index.ts'
import { recordChanged } from '@/utils/changes.ts'

/*
 * Without an answer, nobody knows whether the server has stored a new entry. So each lies in the outbox from the tap until its
 * form is finished, also while the client is closed, and the server is asked what became of it. Its user learns that from
 * - its form, which goes on with what is stored, in place of sending it again;
 * - `follow`, once they have left its page, and all that was begun there has ended;
 * - another form in which they type the same: it asks whether they want a second one.
 * What changes a stored entry is not looked for: that one is read before each change, and `merge.ts` sees what arrived.
 */
export const outbox = new Set<NewEntry>()
/** The ids of what was finished: nobody else's entry is looked for there. */
const finished = new Set<string>()
onSessionReset(() => {
  outbox.clear()
  finished.clear()
})

type EntryForm = Partial<Pick<Form, 'page' | 'isOut'>>

/** What became of an entry: "unnamed" is stored, but nobody knows where; "unknown" may be stored. */
type Fate = 'stored' | 'unnamed' | 'missing' | 'unknown'

/** What a form makes: it looks whether that is stored already, sends it if not, and finishes it when nothing is left to do. */
export class NewEntry<Content extends SentContent = SentContent> {
  key = Math.random()
  /** By the phone's clock. */
  sentAt = Date.now()
  /** As it went out last. */
  content!: Content
  /** What is not it, the newest first. */
  before?: readonly ListedEntry[]
  /** Where it is stored; empty if the server only said that it is. */
  id?: string
  /** It is not there so far, and its user knows that. */
  isToldMissing = false
  /** It was only found later: its user may have gone on typing since. */
  isLate = false
  noted?: Promise<readonly ListedEntry[] | undefined>
  /** Whoever signs in next neither sends nor finds it. */
  readonly isSameUser = rememberUser()
  /** What the server was asked last about it. */
  asked: Promise<unknown> = Promise.resolve()

  constructor(readonly kind: EntryKind, readonly form: EntryForm = {}) {
    markRaw(this)
  }

  get page() {
    return this.form.page
  }

  /** Notes what its user has. Called with each change; nobody waits for it. */
  begin() {
    return this.noted ??= this.kind.isSingle ? Promise.resolve([])
      : answerTo(this.kind.list).then(({ success, data }) => success ? data : undefined)
  }

  /** Whether it is stored. Undefined when it has to go out; null when its user has yet to say whether they want that. */
  async find(now: Content): Promise<true | undefined | null> {
    // One that was finished makes another entry now.
    if (this.id !== undefined && !outbox.has(this)) this.id = this.noted = this.before = undefined
    void this.begin()
    const { form, page, kind: { isKept, entity } } = this
    // Two equal lines of one form are what its user wants. An equal entry of another form may have been typed again in vain.
    const twins = [...outbox].filter(other => isKept && other.kind.entity === entity && other.form !== form && isAlike(other.content, now))
    for (const entry of outbox.has(this) ? [this] : twins) {
      if (!entry.id && !entry.isToldMissing) toast('正在核对之前提交的内容', 5000)
      // What was left goes on by itself: two forms must not finish the same.
      if (entry !== this && entry.page !== page && entry.page?.opened === false) await untilGone(entry.page)
      const fate = await entry.look()
      entry.tellMissing(fate === 'missing')
      if (fate === 'unnamed') return tellAt(page, unreadable)
      if (fate === 'stored' && entry === this) return this.isLate = true
      if (entry.isToldMissing) continue
      const choice = await askAt(page, () => fate === 'stored'
        ? actionSheet(['就用刚才那条', '再保存一条'], `${nameOf(now)}刚才已经保存`)
        : actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存'))
      if (choice === null) return null
      const { id } = entry
      entry.finish()
      if (fate !== 'stored' || choice > 0) continue
      this.putIn({ content: now, id })
      return this.isLate = true
    }
    return undefined
  }

  /**
   * Sends it, unless it is stored already. A failure without words means that its user knows, or has left and is told by `follow`.
   * A form that `goesOn` with it has to know where it is; otherwise, a yes of the server is enough.
   */
  async send(content: Content, transmit: () => Promise<ResponseData>, goesOn = !!this.kind.hasPage): Promise<ResponseData> {
    const isStored = await this.find(content)
    if (isStored) return new ResponseData().setData(undefined)
    if (isStored === null) return unsent()

    const { kind, isToldMissing: isSecondTry, content: sentBefore } = this
    // Mostly, that was noted while they typed; but a copy can be saved as it is, and typing may have begun without a network.
    this.before ??= await Promise.race([this.begin(), pause(2000)]) || undefined
    if (!this.isSameUser()) return unsent()
    this.putIn({ content, isToldMissing: false, sentAt: Date.now() })
    const reply = await (this.asked = transmit())
    // What is kept on the phone goes on once its author is back.
    if (!this.isSameUser()) return reply
    if (!reply.success && !isUnanswered(reply)) {
      if (isSecondTry) {
        // The first try may still arrive, or have arrived: then the server takes no other.
        this.putIn({ content: sentBefore, isToldMissing: true })
        this.isLate = await this.look() === 'stored'
        if (this.isLate) return new ResponseData().setData(undefined)
      } else {
        this.finish()
        // What its user makes elsewhere until the next try is not it.
        this.noted = this.before = undefined
      }
      return reply
    }
    this.isLate = !reply.success
    if (!this.isLate) this.id = idIn(reply)
    else tellLooking(this.form)
    const ends = reply.success && !goesOn
    // Another one that is still looked for must not be taken for this one.
    const isAlone = ![...outbox].some(other => other !== this && other.kind.entity === kind.entity)
    if (ends && !isSecondTry && (this.id || isAlone)) return reply

    const fate = await this.look()
    if (fate === 'stored') {
      // The server may have been at work on the first try all the time.
      if (isSecondTry && !kind.isSingle) followAlone(kind, { content: sentBefore, before: [...this.before ?? [], { id: this.id! }], isToldMissing: true })
      return new ResponseData().setData(undefined)
    }
    if (ends) return reply
    // It was looked for: what the server said counts as its no.
    const isRefused = fate === 'missing' && reply.code !== undefined
    if (this.isFollowed() && !isRefused) return unsent()
    this.tellMissing(fate === 'missing')
    if (isRefused) return failure('refused', reply.msg)
    return unsent(this.isToldMissing ? `${nameOf(content)}没有保存，请再次提交` : '暂时查不到是否已经保存，再次提交时会先核对')
  }

  tellMissing(isMissing: boolean) {
    if (isMissing === this.isToldMissing) return
    this.isToldMissing = isMissing
    this.keep()
  }

  /**
   * Keeps it on the phone while something is left to do. From the tap until it goes out, that is no more than the `unsent` words by
   * which its user knows it: if they close the client before, they read at the next start that it was not saved.
   */
  keep(unsent?: string) {
    if (!this.kind.isKept) return
    // Whoever was told that it is missing, and tries again, has yet to read what becomes of that.
    const now = outbox.has(this) ? plain({ ...this, isToldMissing: this.isToldMissing && unsent === undefined })
      : unsent !== undefined && { ...plain({ ...this, content: { values: {}, words: unsent } }), isUnsent: true }
    storage.set('sentEntries', [...keptBeside(this), ...now ? [now] : []])
  }

  /** Nothing is left to do. Whoever has left its page has yet to read that. */
  complete() {
    if (!this.isFollowed()) this.finish()
  }

  finish() {
    if (outbox.delete(this)) this.keep()
    if (!this.id) return
    finished.add(this.id)
    storage.set('finishedEntries', [...finished].slice(-many))
  }

  /** One question to the server follows the other. */
  look(): Promise<Fate> {
    const looking = this.asked.then(async (): Promise<Fate> => {
      const isKnown = !!this.id || !outbox.has(this) || await search(this)
      // Nobody has to know where something is that has no page.
      if (this.id !== undefined) return this.id || !this.kind.hasPage ? 'stored' : 'unnamed'
      return isKnown ? 'missing' : 'unknown'
    })
    this.asked = looking
    return looking
  }

  putIn(news: Partial<NewEntry<Content>>) {
    const isNew = !this.content
    Object.assign(this, news)
    outbox.add(this)
    this.keep()
    // All other forms tell their users themselves, wherever these are.
    if (isNew && this.page && this.kind.isKept) void follow(this)
  }

  /** Its user has left the page, and reads what became of it elsewhere. */
  isFollowed() {
    return !!this.kind.isKept && this.page?.opened === false && !this.isToldMissing
  }

  isOutdated(now: Content) {
    return this.isLate && !isEqual(this.content, now)
  }

  /** For what cannot be changed here once it is stored. */
  async tellOutdated(now: Content) {
    if (this.isOutdated(now)) await tellUnsaved(this.page, this.kind, this.id)
  }
}

/** Sends what nobody can change here once it is stored. */
export async function sendOnce<Content extends SentContent>(entry: NewEntry<Content>, now: Content, transmit: () => Promise<ResponseData>) {
  const reply = await entry.send(now, transmit, false)
  if (!reply.success) return reply
  entry.complete()
  await entry.tellOutdated(now)
  return reply
}

function idIn({ data }: ResponseData): string {
  const { record_id, entityId } = data as { record_id?: string; entityId?: string } ?? {}
  return record_id || entityId || ''
}

/** Finds out its id. False when nobody can say whether it is there. */
async function search(entry: NewEntry): Promise<boolean> {
  const { kind: { list, read }, content, before, page } = entry
  const listed = await answerTo(list)
  // An answer without data may stand for an empty list, or for a server in trouble. What cannot be read looks like all before it.
  if (!listed.success || listed.isBlank || !before && !read) return false
  const since = before?.[0]?.createdOn ?? ''
  const newest = listed.data.filter(({ id, createdOn = '' }) => createdOn >= since && !before?.some(each => each.id === id)).slice(0, 10)
  const replies = read ? await Promise.all(newest.map(({ id }) => answerTo(() => read(id, Object.keys(content.values))))) : []
  if (replies.some(isLost)) return false

  const isTaken = (id: string) => finished.has(id) || [...outbox].some(other => other.id === id)
  const candidates = newest.map((each, index) => ({ ...each, stored: replies[index]?.data }))
    // The user can read whatever they made.
    .filter(({ id }, index) => !isTaken(id) && replies[index]?.success !== false)
  const equal = candidates.find(({ stored }) => !stored || holdsContent(stored, content))
  // A server that names nothing may still have written it in its own way.
  let found = before && (equal ?? (entry.id === '' ? candidates[0] : undefined))
  // Without a note, an equal one may be from before. With one, a colleague may have corrected what is new.
  const doubtful = before ? candidates.find(({ createdOn, modifiedOn = createdOn }) => createdOn !== modifiedOn) : equal
  if (!found && doubtful) {
    if (!page?.visible) await untilIdle()
    if (!entry.isSameUser()) return false
    const candidate = `${doubtful.createdOn} 创建的“${storedWords(doubtful.stored!.entityMessage, content.values)}”${equal ? '' : '（可能已被同事修改）'}`
    const answer = await actionSheet(['是同一条', '不是'], `${nameOf(content)}提交后没有收到答复。${candidate}是同一条吗？`)
    if (answer === null) return false
    if (answer === 0) found = doubtful
  }
  if (found) entry.id = found.id
  else entry.before = [...before ?? [], ...listed.data]
  return true
}

/** Looks after what no form waits for any more. */
function followAlone(kind: EntryKind, news: Partial<NewEntry>) {
  const entry = new NewEntry(kind)
  entry.putIn(news)
  void follow(entry)
}

const tellNotSaved = (content: SentContent) => notice(`${nameOf(content)}没有保存，请重新填写`)

/** A server that answers too late may still store what it was sent. */
const patience = 60_000

/** Tells those who have left its page what became of an entry. */
async function follow(entry: NewEntry) {
  const { kind, page } = entry
  if (page) await untilGone(page)
  if (!outbox.has(entry)) return
  // What its page knew, it has told the others.
  const isNews = !entry.id
  if (await entry.look() !== 'stored' && Date.now() - entry.sentAt < 2 * patience) await pause(patience)
  const fate = await entry.look()
  if (entry.id && isNews) recordChanged({ entity: kind.entity, id: entry.id, how: 'created' })
  await untilIdle()
  // Who has typed it again was asked.
  if (!outbox.has(entry)) return
  entry.finish()
  // Whoever has not read this, and types it again, is asked for a while whether they want a second one.
  if (entry.id) outbox.add(entry)
  const { content, content: { next }, isToldMissing } = entry
  const name = nameOf(content)
  if (fate === 'unknown') await notice(`暂时查不到${name}是否已经保存，请核对`)
  else if (fate === 'missing') await (isToldMissing || tellNotSaved(content))
  else await tellStored(kind, entry.id, isToldMissing ? `${name}后来还是保存了，请核对是否重复` : `${name}已经保存${next ? `。${next}` : ''}`)
  // Later on, the same words mean something new.
  await pause(10 * patience)
  outbox.delete(entry)
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** What lies in the outbox, as plain data. */
    sentEntries: KeptEntry[]
    /** The ids of what was finished last: what is looked for after another start is none of these. */
    finishedEntries: string[]
  }
}

interface KeptEntry extends ReturnType<typeof plain> {
  /** It has yet to go out. */
  isUnsent?: boolean
}

type Lasting = Pick<NewEntry, 'key' | 'sentAt' | 'kind' | 'content' | 'before' | 'id' | 'isToldMissing'>

function plain({ key, sentAt, kind: { entity }, content: { values, lines, words, next }, before, id, isToldMissing }: Lasting) {
  const withoutPasswords = Object.fromEntries(Object.entries(values).filter(([name]) => !/password/i.test(name)))
  const content: SentContent = { values: withoutPasswords, lines, words, next }
  return { key, sentAt, entity, content, before, id, isToldMissing, owner: presentCredentials().owner }
}

/** More than anybody finishes while something is still looked for. */
const many = 50

const day = 24 * 60 * 60_000
const kept = () => (storage.get('sentEntries') ?? []).filter(({ sentAt }) => Date.now() - sentAt < day)
const keptBeside = (entry: Pick<NewEntry, 'key'>) => kept().filter(({ key }) => key !== entry.key)

/** Goes on with what was on its way when the client was closed. */
export function followKept() {
  for (const id of storage.get('finishedEntries') ?? []) finished.add(id)
  for (const entry of kept()) {
    const { entity, owner, isUnsent, ...news } = entry
    if (owner !== presentCredentials().owner || [...outbox].some(({ key }) => key === news.key)) continue
    if (isUnsent) void tellUnsent(entry)
    else followAlone(kindOf(entity, news.content.values), news)
  }
}

async function tellUnsent({ key, owner, content }: KeptEntry) {
  // Another tab may be about to send it.
  await pause(5000)
  await untilIdle()
  if (owner !== presentCredentials().owner || !kept().some(entry => entry.key === key && entry.isUnsent)) return
  storage.set('sentEntries', keptBeside({ key }))
  await tellNotSaved(content)
}

import { markRaw, watch } from 'vue'
import { type EntryKind, kindOf, type ListedEntry } from './entryKinds.ts'
import { nameOf, tellLooking, tellStored, untilIdle } from './entryNews.ts'
import { firstWords, holdsContent, isAlike, isEqual, type SentContent } from './sameContent.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { isLost, isUnanswered, ResponseData, unsent } from '@/core/request/types.ts'
import { onSessionReset, presentCredentials, rememberUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import { actionSheet, currentPage, notice, type Page, pause, toast } from '@/platform/index.ts'
import { recordChanged } from '@/utils/changes.ts'

/*
 * Without an answer, nobody knows whether the server has stored a new entry. So each lies in the outbox from the tap until its
 * form is finished, also while the client is closed, and the server is asked what became of it. Its user learns that from
 * - its form, which goes on with what is stored, in place of sending it again;
 * - `follow`, once they have left its page;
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

/** What one form makes may be equal. */
interface EntryForm {
  /** Where it is typed; without this, where its user was when they sent it. What no form waits for has none. */
  page?: Page
}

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
  /** Its user knows that it is not there so far. */
  isMissing = false
  /** It was only found later: its user may have gone on typing since. */
  isLate = false
  noted?: Promise<readonly ListedEntry[] | undefined>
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
    void this.begin()
    this.form.page ??= currentPage.value
    const { form, kind: { isKept, entity } } = this
    const isSameUser = rememberUser()
    const twins = [...outbox].filter(other => isKept && other.kind.entity === entity && other.form !== form && isAlike(other.content, now))
    for (const entry of outbox.has(this) ? [this] : twins) {
      if (!entry.id && !entry.isMissing) toast('正在核对之前提交的内容', 5000)
      const id = await entry.look()
      entry.isMissing = id === undefined
      if (id === '') return tell('内容已经保存，但暂时无法读取，请稍后再试')
      if (id && entry === this) return this.isLeft() ? null : this.isLate = true
      if (entry.isMissing) continue
      const choice = id
        ? await actionSheet(['就用刚才那条', '再保存一条'], `${nameOf(now)}刚才已经保存`)
        : await actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存')
      if (choice === null) return null
      entry.finish()
      if (!id || choice > 0) continue
      this.putIn({ content: now, id })
      return this.isLate = true
    }
    return isSameUser() ? undefined : null
  }

  /** Sends it, unless it is stored already. A failure without words means that its user knows, or has left and is told elsewhere. */
  async send(content: Content, transmit: () => Promise<ResponseData>): Promise<ResponseData> {
    const isStored = await this.find(content)
    if (isStored) return new ResponseData().setData(undefined)
    if (isStored === null) return unsent()

    const { kind, isMissing: isSecondTry, content: sentBefore } = this
    // Nothing was typed in a copy; elsewhere, there may have been no network.
    this.before ??= await Promise.race([this.begin(), pause(2000)]) || undefined
    this.putIn({ content, isMissing: false, sentAt: Date.now() })
    const reply = await (this.asked = transmit())
    if (!reply.success && !isUnanswered(reply)) {
      this.finish()
      return reply
    }
    this.isLate = !reply.success
    if (this.isLate) tellLooking()
    else this.id = idIn(reply)
    // Nobody has to know where something is that has no page, unless one like it is still looked for.
    if (reply.success && !kind.hasPage && !isSecondTry) {
      if (!this.id && [...outbox].some(other => other !== this && other.kind.entity === kind.entity)) await this.look()
      return reply
    }

    const id = await this.look()
    if (this.isLeft()) return unsent()
    this.isMissing = id === undefined
    if (!id) return unsent(this.isMissing ? `${nameOf(content)}没有保存，请再次提交` : '暂时查不到是否已经保存，再次提交时会先核对')
    // The server may have been at work on the first try all the time.
    if (isSecondTry) followAlone(kind, { content: sentBefore, before: [...this.before ?? [], { id }], isMissing: true })
    return new ResponseData().setData(undefined)
  }

  finish() {
    if (this.id) finished.add(this.id)
    if (outbox.delete(this)) keep(this)
  }

  /** Its id; undefined when it is not there, null when nobody can say. One question to the server follows the other. */
  look(): Promise<string | undefined | null> {
    const looking = this.asked.then(async () => {
      const failure = this.id || !outbox.has(this) ? undefined : await search(this)
      return this.id ?? failure
    })
    this.asked = looking
    return looking
  }

  putIn(news: Partial<NewEntry<Content>>) {
    const isNew = !this.content
    Object.assign(this, news)
    outbox.add(this)
    keep(this)
    // All other forms tell their users themselves, wherever these are.
    if (isNew && this.page && this.kind.isKept) void follow(this)
  }

  /** What usually comes next would appear on another page: `follow` tells its user. */
  isLeft() {
    return this.kind.isKept && this.page?.opened === false
  }

  isOutdated(now: Content) {
    return this.isLate && !isEqual(this.content, now)
  }

  /** For what cannot be changed here once it is stored. */
  async tellOutdated(now: Content) {
    if (this.isOutdated(now)) await tellStored(this.kind, this.id, '之前提交的内容已经保存，此后的修改没有保存')
  }
}

/** Sends what nobody can change here once it is stored. */
export async function sendOnce<Content extends SentContent>(entry: NewEntry<Content>, now: Content, transmit: () => Promise<ResponseData>) {
  const reply = await entry.send(now, transmit)
  if (!reply.success) return reply
  entry.finish()
  await entry.tellOutdated(now)
  return reply
}

function idIn({ data }: ResponseData): string {
  const { record_id, entityId } = data as { record_id?: string; entityId?: string } ?? {}
  return record_id || entityId || ''
}

/** Finds out its id. Undefined when it is not there, null when nobody can say. */
async function search(entry: NewEntry): Promise<undefined | null> {
  const { kind: { list, read }, content, before, page } = entry
  const listed = await answerTo(list)
  // An answer without data may stand for an empty list, or for a server in trouble. What cannot be read looks like all before it.
  if (!listed.success || listed.isBlank || !before && !read) return null
  const since = before?.[0]?.createdOn ?? ''
  const newest = listed.data.filter(({ id, createdOn = '' }) => createdOn >= since && !before?.some(each => each.id === id)).slice(0, 10)
  const replies = read ? await Promise.all(newest.map(({ id }) => answerTo(() => read(id, Object.keys(content.values))))) : []
  if (replies.some(isLost)) return null

  const isTaken = (id: string) => finished.has(id) || [...outbox].some(other => other.id === id)
  const candidates = newest.map((each, index) => ({ ...each, stored: replies[index]?.data }))
    // The user can read whatever they made.
    .filter(({ id }, index) => !isTaken(id) && replies[index]?.success !== false)
  const equal = candidates.find(({ stored }) => !stored || holdsContent(stored, content))
  // A server that names nothing may still have written it in its own way.
  let found = before && (equal ?? (entry.id === '' ? candidates[0] : undefined))
  // Without a note, an equal one may be from before. With one, a colleague may have corrected what is new.
  const doubtful = before ? candidates.find(({ createdOn, modifiedOn }) => createdOn !== modifiedOn) : equal
  if (!found && doubtful) {
    if (!page?.opened) await untilIdle()
    const name = `${doubtful.createdOn} 创建的“${firstWords(doubtful.stored!.entityMessage, content.values)}”${equal ? '' : '（可能已被同事修改）'}`
    const answer = await actionSheet(['是，就是刚才那条', '不是'], `刚才没有收到服务器的答复。${name}是刚才提交的内容吗？`)
    if (answer === null) return null
    if (answer === 0) found = doubtful
  }
  if (found) entry.id = found.id
  else entry.before = [...before ?? [], ...listed.data]
  return undefined
}

/** Looks after what no form waits for any more. */
function followAlone(kind: EntryKind, news: Partial<NewEntry>) {
  const entry = new NewEntry(kind)
  entry.putIn(news)
  void follow(entry)
}

/** A server that answers too late may still store what it was sent. */
const patience = 60_000

/** Tells those who have left its page what became of an entry. */
async function follow(entry: NewEntry) {
  const { kind, page } = entry
  if (page?.opened) await new Promise(resolve => watch(() => page.opened, resolve, { once: true }))
  if (!outbox.has(entry)) return
  if (!await entry.look() && Date.now() - entry.sentAt < 2 * patience) await pause(patience)
  const id = await entry.look()
  if (id) recordChanged({ entity: kind.entity, id, how: 'created' })
  await untilIdle()
  // Who has typed it again was asked.
  if (!outbox.has(entry)) return
  entry.finish()
  // They may type it again all the same.
  if (id) outbox.add(entry)
  const { content, content: { next }, isMissing } = entry
  const name = nameOf(content)
  if (id === null) await notice(`暂时查不到${name}是否已经保存，请核对`)
  else if (id === undefined) await (isMissing || notice(`${name}没有保存，请重新填写`))
  else await tellStored(kind, id, isMissing ? `${name}后来还是保存了，请核对是否重复` : `${name}已经保存${next ? `。${next}` : ''}`)
  // Later on, the same words mean something new.
  await pause(10 * patience)
  outbox.delete(entry)
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** What lies in the outbox, as plain data. */
    sentEntries: ReturnType<typeof plain>[]
  }
}

function plain({ key, sentAt, kind: { entity }, content: { values, lines, words, next }, before, id, isMissing }: NewEntry) {
  const withoutPasswords = Object.fromEntries(Object.entries(values).filter(([name]) => !/password/i.test(name)))
  const content: SentContent = { values: withoutPasswords, lines, words, next }
  return { key, sentAt, entity, content, before, id, isMissing, owner: presentCredentials().owner }
}

const day = 24 * 60 * 60_000
const kept = () => (storage.get('sentEntries') ?? []).filter(({ sentAt }) => Date.now() - sentAt < day)

function keep(entry: NewEntry) {
  if (!entry.kind.isKept) return
  storage.set('sentEntries', [...kept().filter(({ key }) => key !== entry.key), ...outbox.has(entry) ? [plain(entry)] : []])
}

/** Goes on with what was on its way when the client was closed. */
export function followKept() {
  for (const { key, sentAt, entity, owner, content, before, id, isMissing } of kept()) {
    if (owner !== presentCredentials().owner || [...outbox].some(entry => entry.key === key)) continue
    followAlone(kindOf(entity, content.values), { key, sentAt, content, before, id, isMissing })
  }
}

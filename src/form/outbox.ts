import { markRaw, watch } from 'vue'
import { type EntryKind, kindOf, type ListedEntry } from './entryKinds.ts'
import { firstWords, holdsContent, isAlike, isEqual, type SentContent } from './sameContent.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { isLost, isUnanswered, ResponseData, unsent } from '@/core/request/types.ts'
import { onSessionReset, presentCredentials } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import {
  actionSheet, afterTab, currentPage, emitEvent, isAnswering, isAtText, nameOfTab, notice, type Page, pause, toast,
} from '@/platform/index.ts'
import { recordChanged } from '@/utils/changes.ts'

/*
 * Without an answer, nobody knows whether the server has stored a new entry. So each lies in the outbox from the tap until its
 * form is finished, also while the client is closed, and the server is asked what became of it. Whoever takes it out tells its user:
 * - its form, which goes on with what is stored, in place of sending it again;
 * - a form on another page in which they type the same: it asks whether they want a second one;
 * - `follow`, for all others who have left the page.
 * What changes a stored entry is not looked for: that one is read before each change, and `merge.ts` sees what arrived.
 */
export const outbox = new Set<NewEntry>()
/** From which entry a stored one came, by its id: no other one is looked for there. */
const origins = new Map<string, number>()
onSessionReset(() => {
  outbox.clear()
  origins.clear()
})

/** A server that answers too late may still store what it was sent. */
const patience = 60_000
const day = 24 * 60 * 60_000
/** Of what nobody noted before, only the newest can be what was sent. */
const newest = 5

export const changedSince = '之前提交的内容已经保存，请再次提交此后的修改'
export const unreadable = '内容已经保存，但暂时无法读取，请稍后再试'

export interface Stored<Content> {
  /** Empty where nobody can say which it is. */
  id: string
  content: Content
  /** No answer came: its user may have gone on typing since. */
  isLate: boolean
}

/** What a form makes: it looks whether that is stored already, sends it if not, and finishes it when nothing is left to do. */
export class NewEntry<Content extends SentContent = SentContent> {
  /** Where it is typed; nowhere, if the client was started again since. */
  page?: Page
  /** What its user had of that kind before they began, the newest first. */
  before?: readonly ListedEntry[]
  /** As it went out last. */
  content!: Content
  /** The server has it. Empty while nobody knows which it is. */
  id?: string
  /** Its user has read that it is not there so far. */
  isMissing?: boolean
  /** It went out again then, and that one is stored. */
  isRepeated?: boolean
  noting?: Promise<void>
  answer?: Promise<unknown>
  search?: Promise<undefined | null>

  constructor(readonly kind: EntryKind, readonly key = Math.random()) {
    if (kind.isSingle) this.before = []
    markRaw(this)
  }

  /** Notes what its user has. Called with each change; nobody waits for it. */
  async begin() {
    this.page ??= currentPage.value
    await (this.noting ??= answerTo(() => this.kind.list()).then(({ success, isBlank, data }) => {
      if (success && !isBlank && !outbox.has(this)) this.before ??= data
    }))
  }

  /** Undefined when it has to go out; null when nobody can say now, or its user did not, and they know that. */
  async find(now: Content): Promise<Stored<Content> | undefined | null> {
    this.page ??= currentPage.value
    const { page, kind: { isKept, entity } } = this
    for (const entry of outbox) {
      const isOwn = entry === this
      if (!isOwn && !(isKept && entry.kind.entity === entity && entry.page !== page)) continue
      if (entry.id === undefined && !entry.isMissing) toast('正在核对之前提交的内容', 5000)
      const id = await entry.whatBecameOfIt()
      if (id === undefined || !isOwn && !isAlike(entry.content, now)) continue
      if (id === '') return tell(unreadable)
      if (id === null) {
        if (await actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存') === null) return null
        continue
      }
      if (isOwn) return { id, content: this.content, isLate: true }
      const choice = await actionSheet(['不再保存', '再保存一条'], `${nameOf(now)}刚才已经保存`)
      if (choice === null) return null
      entry.finish()
      if (choice > 0) continue
      this.putIn(now, id)
      return { id, content: now, isLate: true }
    }
    return undefined
  }

  /** A failure without words: its user has left, and is told elsewhere. */
  async send(content: Content, transmit: () => Promise<ResponseData>): Promise<ResponseData<Stored<Content>>> {
    const { kind, isMissing: isRepeated } = this
    // Nothing was typed in a copy; elsewhere, there may have been no network.
    await Promise.race([this.begin(), pause(2000)])
    this.putIn(content)
    const reply = await (this.answer = transmit())
    const isLate = isUnanswered(reply)
    if (isLate) tellLooking()
    else if (reply.success) this.learn({ id: idIn(reply) })
    else {
      this.finish()
      return reply as ResponseData<Stored<Content>>
    }
    const id = isLate || kind.hasPage ? await this.whatBecameOfIt() : this.id
    // What usually comes next would appear on another page.
    if (kind.hasPage && this.page?.opened === false) return unsent()
    if (id === null) return unsent('暂时查不到是否已经保存，再次提交时会先核对')
    if (id === undefined) {
      this.learn({ isMissing: true })
      return unsent(`${nameOf(content)}没有保存，请再次提交`)
    }
    // The server may have been at work on the first try all the time.
    if (isRepeated) this.followFirst()
    return new ResponseData<Stored<Content>>().setData({ id, content, isLate })
  }

  finish() {
    if (outbox.delete(this)) save(this)
  }

  putIn(content: Content, id?: string) {
    if (!outbox.has(this) && this.page) void follow(this)
    outbox.add(this)
    this.learn({ content, id, isMissing: false })
  }

  learn(news: Partial<Pick<this, 'content' | 'id' | 'isMissing'>>) {
    Object.assign(this, news)
    if (this.id) origins.set(this.id, this.key)
    if (outbox.has(this)) save(this)
  }

  followFirst() {
    const first = Object.assign(new NewEntry<Content>({ ...this.kind, isKept: false }), { page: this.page, before: this.before, isRepeated: true })
    first.putIn(this.content)
    first.isMissing = true
  }

  /** Its id; undefined when it is not there, null when nobody can say now. */
  async whatBecameOfIt(): Promise<string | undefined | null> {
    await this.answer
    if (!outbox.has(this)) return undefined
    const found = this.id ? null : await (this.search ??= search(this).finally(() => { this.search = undefined }))
    return this.id ?? found
  }
}

async function search(entry: NewEntry): Promise<undefined | null> {
  const { key, kind: { list, read }, content, before, page } = entry
  const listed = await answerTo(() => list(before?.[0]?.createdOn))
  // An answer without data may stand for an empty list, or for a server in trouble.
  if (!listed.success || listed.isBlank) return null
  const later = before ? listed.data.filter(({ id }) => !before.some(each => each.id === id)) : listed.data.slice(0, newest)
  const replies = read ? await Promise.all(later.map(({ id }) => answerTo(() => read(id, Object.keys(content.values))))) : []
  if (replies.some(isLost)) return null

  const candidates = later.map((each, index) => ({ ...each, stored: replies[index]?.data }))
    // The user can read whatever they made.
    .filter(({ id }, index) => (origins.get(id) ?? key) === key && replies[index]?.success !== false)
  const equal = candidates.find(({ stored }) => !stored || holdsContent(stored, content))
  if (equal && (before || entry.id === '')) return void entry.learn({ id: equal.id })
  // An equal one may be from before; another one may be it, corrected by a colleague.
  const doubtful = equal ? [equal] : before ? candidates.filter(({ createdOn, modifiedOn }) => createdOn !== modifiedOn) : []
  for (const { id, createdOn, stored } of doubtful) {
    if (!page?.opened) await untilIdle()
    const words = firstWords(stored?.entityMessage ?? [], content.values)
    const name = [createdOn && `${createdOn} 创建的`, words && `“${words}”`].filter(Boolean).join('') || '已有的一条'
    const answer = await actionSheet(['是，就是刚才那条', '不是'], `刚才没有收到服务器的答复。${name}是刚才提交的内容吗？`)
    if (answer === null) return null
    if (answer === 0) return void entry.learn({ id })
  }
  return undefined
}

/** Tells those who have left its page what became of an entry. */
async function follow(entry: NewEntry) {
  const { kind, page } = entry
  if (page?.opened) await new Promise(resolve => watch(() => page.opened, resolve, { once: true }))
  if (!await entry.whatBecameOfIt()) await pause(patience)
  const id = await entry.whatBecameOfIt()
  if (id) recordChanged({ entity: kind.entity, id, how: 'created' })
  await untilIdle()
  if (!outbox.has(entry)) return
  entry.finish()
  const { content, isMissing, isRepeated } = entry
  const name = nameOf(content)
  if (id === null) await notice(`暂时查不到${name}是否已经保存，请核对`)
  else if (id === undefined) await (isMissing || notice(`${name}没有保存，请重新填写`))
  else if (isRepeated) await tellStored(kind, id, `${name}保存了两次，请删除多余的一条`)
  else await tellStored(kind, id, `${name}已经保存${content.next ? `。${content.next}可能没有完成，请核对` : ''}`)
}

/** News shall not take a half-typed word, nor the place of a question: whoever types the same again is asked first. */
export async function untilIdle() {
  do await pause(500)
  while (isAtText() || isAnswering())
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Those of all users and tabs, as plain data. */
    sentEntries: ReturnType<typeof plain>[]
  }
}

function plain({ key, kind: { entity }, content: { values, lines, words, next }, before, id, isMissing }: NewEntry) {
  const withoutPasswords = Object.fromEntries(Object.entries(values).filter(([name]) => !/password/i.test(name)))
  const content: SentContent = { values: withoutPasswords, lines, words, next }
  return { key, entity, content, before, id, isMissing, owner: presentCredentials().owner, tab: nameOfTab(), sentAt: Date.now() }
}

const kept = () => (storage.get('sentEntries') ?? []).filter(({ sentAt }) => Date.now() - sentAt < day)

function save(entry: NewEntry) {
  if (!entry.kind.isKept) return
  storage.set('sentEntries', [...kept().filter(({ key }) => key !== entry.key), ...outbox.has(entry) ? [plain(entry)] : []])
}

/** Goes on with what was on its way when the client, or another tab of it, was closed. */
export function followKept() {
  const own = () => kept().filter(({ owner, key }) => owner === presentCredentials().owner && ![...outbox].some(entry => entry.key === key))
  for (const name of new Set(own().map(({ tab }) => tab))) {
    void afterTab(name, () => Promise.all(own().filter(({ tab }) => tab === name).map(({ key, entity, content, before, id, isMissing }) => {
      const entry = Object.assign(new NewEntry(kindOf(entity, content.values), key), { content, before, id, isMissing })
      outbox.add(entry)
      return follow(entry)
    })))
  }
}

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    /** The user wants to see what is stored. */
    entryWanted: { entity: string; id: string }
  }
}

export const nameOf = ({ words }: SentContent) => words ? `“${words.slice(0, 40)}”` : '刚才的内容'

/** Tells the user about something that is stored, and shows it if they want that. */
export async function tellStored({ entity, hasPage }: EntryKind, id: string, content: string) {
  if (!id || !hasPage) await notice(content)
  else if (await communalModalBox({ content, confirmText: '查看', cancelText: '知道了' })) emitEvent('entryWanted', { entity, id })
}

/** It also takes the place of the loading indicator: nobody has to stay. */
export const tellLooking = () => toast('没有收到服务器的答复，正在核对是否已经保存', 3000)

const idIn = ({ data }: ResponseData): string => {
  const { record_id, entityId } = data as { record_id?: string; entityId?: string } ?? {}
  return record_id || entityId || ''
}

export const isOutdated = <Content extends SentContent>({ isLate, content }: Stored<Content>, now: Content) => isLate && !isEqual(content, now)

/** For what cannot be changed here once it is stored. */
export async function tellOutdated<Content extends SentContent>({ kind }: NewEntry<Content>, stored: Stored<Content>, now: Content) {
  if (isOutdated(stored, now)) await tellStored(kind, stored.id, '之前提交的内容已经保存，此后的修改没有保存')
}

/** Sends what nobody can change here once it is stored. */
export async function sendOnce<Content extends SentContent>(
  entry: NewEntry<Content>, now: Content, transmit: () => Promise<ResponseData>,
): Promise<ResponseData<Stored<Content>>> {
  const found = await entry.find(now)
  if (found === null) return unsent()
  const reply = found ? new ResponseData<Stored<Content>>().setData(found) : await entry.send(now, transmit)
  if (!reply.success) return reply
  entry.finish()
  await tellOutdated(entry, reply.data, now)
  return reply
}

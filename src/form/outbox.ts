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

export const changedSince = '之前提交的内容已经保存，请再次提交此后的修改'
const unreadable = '内容已经保存，但暂时无法读取，请稍后再试'

/** What a form makes: it looks whether that is stored already, sends it if not, and finishes it when nothing is left to do. */
export class NewEntry<Content extends SentContent = SentContent> {
  key = Math.random()
  /** Where it is typed; nowhere, if the client was started again since. */
  page?: Page
  /** What its user had of that kind before they began, the newest first. */
  before?: readonly ListedEntry[]
  /** As it went out last. */
  content!: Content
  /** Where the server has it; empty while nobody can say that. */
  id?: string
  /** Its user has read that it is not there so far. */
  isMissing = false
  /** No answer came: its user may have gone on typing since. */
  isLate = false
  noting?: Promise<void>
  answer?: Promise<unknown>
  search?: Promise<undefined | null>

  constructor(readonly kind: EntryKind) {
    if (kind.isSingle) this.before = []
    markRaw(this)
  }

  /** Notes what its user has. Called with each change; nobody waits for it. */
  async begin() {
    this.page ??= currentPage.value
    await (this.noting ??= answerTo(this.kind.list).then(({ success, data }) => {
      if (success && !this.content) this.before ??= data
    }))
  }

  /** Whether it is stored. Undefined when it has to go out; null when nobody can say now, or its user did not, and they know that. */
  async find(now: Content): Promise<true | undefined | null> {
    this.page ??= currentPage.value
    const { page, kind: { isKept, entity } } = this
    for (const entry of outbox) {
      const isOwn = entry === this
      if (!isOwn && !(isKept && entry.kind.entity === entity && entry.page !== page)) continue
      if (entry.id === undefined && !entry.isMissing) toast('正在核对之前提交的内容', 5000)
      const id = await entry.whatBecameOfIt()
      if (id === undefined || !isOwn && !isAlike(entry.content, now)) continue
      if (id === '') return tell(unreadable)
      if (id && isOwn) return this.isLate = true
      const choice = id
        ? await actionSheet(['不再保存', '再保存一条'], `${nameOf(now)}刚才已经保存`)
        : await actionSheet(['再保存一次'], '暂时查不到刚才的内容是否已经保存')
      if (choice === null) return null
      entry.finish()
      if (!id || choice > 0) continue
      this.putIn({ content: now, id })
      return true
    }
    return undefined
  }

  /** Sends it, unless it is stored already. A failure without words means that its user knows, or has left and is told elsewhere. */
  async send(content: Content, transmit: () => Promise<ResponseData>): Promise<ResponseData> {
    const isStored = await this.find(content)
    if (isStored) return new ResponseData().setData(undefined)
    if (isStored === null) return unsent()
    const { kind, isMissing: isRepeated } = this
    // Nothing was typed in a copy; elsewhere, there may have been no network.
    await Promise.race([this.begin(), pause(2000)])
    this.putIn({ content, id: undefined, isMissing: false })
    const reply = await (this.answer = transmit())
    this.isLate = isUnanswered(reply)
    if (this.isLate) tellLooking()
    else if (reply.success) this.learn({ id: idIn(reply) })
    else this.finish()
    if (!this.isLate && !reply.success) return reply

    // Of all else, nobody needs the id.
    if (!this.isLate && !kind.hasPage) return reply
    const id = await this.whatBecameOfIt()
    // What usually comes next would appear on another page.
    if (kind.isKept && this.page?.opened === false) return unsent()
    if (id === '') return unsent(unreadable)
    if (id === null) return unsent('暂时查不到是否已经保存，再次提交时会先核对')
    this.learn({ isMissing: id === undefined })
    if (id === undefined) return unsent(`${nameOf(content)}没有保存，请再次提交`)
    // The server may have been at work on the first try all the time.
    if (isRepeated) new NewEntry({ ...kind, isKept: false }).putIn({ content, page: this.page, before: this.before, isMissing: true })
    return new ResponseData().setData(undefined)
  }

  finish() {
    if (outbox.delete(this)) save(this)
  }

  /** Its id; undefined when it is not there, null when nobody can say now. */
  async whatBecameOfIt(): Promise<string | undefined | null> {
    await this.answer
    if (!outbox.has(this)) return undefined
    const found = this.id ? null : await (this.search ??= search(this).finally(() => { this.search = undefined }))
    return this.id ?? found
  }

  putIn(news: Partial<NewEntry<Content>>) {
    Object.assign(this, news)
    if (!outbox.has(this) && this.page) void follow(this)
    outbox.add(this)
    this.learn({})
  }

  learn(news: Pick<Partial<NewEntry>, 'id' | 'isMissing'>) {
    Object.assign(this, news)
    if (this.id) origins.set(this.id, this.key)
    if (outbox.has(this)) save(this)
  }

  isOutdated(now: Content) {
    return this.isLate && !isEqual(this.content, now)
  }

  /** For what cannot be changed here once it is stored. */
  async tellOutdated(now: Content) {
    if (this.isOutdated(now)) await tellStored(this.kind, this.id, '之前提交的内容已经保存，此后的修改没有保存')
  }
}

async function search(entry: NewEntry): Promise<undefined | null> {
  const { key, kind: { list, read }, content, before, page } = entry
  if (!before) return null
  const listed = await answerTo(list)
  // An answer without data may stand for an empty list, or for a server in trouble.
  if (!listed.success || listed.isBlank) return null
  const since = before[0]?.createdOn ?? ''
  const later = listed.data.filter(({ id, createdOn = '' }) => createdOn >= since && !before.some(each => each.id === id))
  const replies = read ? await Promise.all(later.map(({ id }) => answerTo(() => read(id, Object.keys(content.values))))) : []
  if (replies.some(isLost)) return null

  const candidates = later.map((each, index) => ({ ...each, stored: replies[index]?.data }))
    // The user can read whatever they made.
    .filter(({ id }, index) => (origins.get(id) ?? key) === key && replies[index]?.success !== false)
  const equal = candidates.find(({ stored }) => !stored || holdsContent(stored, content))
  if (equal) return void entry.learn({ id: equal.id })
  for (const { id, createdOn, modifiedOn, stored } of candidates) {
    // A colleague may have corrected it.
    if (createdOn === modifiedOn) continue
    if (!page?.opened) await untilIdle()
    const name = `${createdOn} 创建的“${firstWords(stored!.entityMessage, content.values)}”（可能已被同事修改）`
    const answer = await actionSheet(['是，就是刚才那条', '不是'], `刚才没有收到服务器的答复。${name}是刚才提交的内容吗？`)
    if (answer === null) return null
    if (answer === 0) return void entry.learn({ id })
    // Nobody is asked twice.
    origins.set(id, 0)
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
  // They may type it again all the same.
  if (id) outbox.add(entry)
  const { content: { next = '' }, isMissing } = entry
  const name = nameOf(entry.content)
  if (id === null) await notice(`暂时查不到${name}是否已经保存，请核对`)
  else if (id === undefined) await (isMissing || notice(`${name}没有保存，请重新填写`))
  else if (isMissing) await tellStored(kind, id, `${name}后来还是保存了，如有重复，请删除`)
  else await tellStored(kind, id, `${name}已经保存${next && `。${next}`}`)
}

/** News shall not take a half-typed word, nor the place of a question: whoever types the same again is asked first. */
export async function untilIdle() {
  for (let idle = 0; idle < 3; idle++) {
    await pause(500)
    if (isAtText() || isAnswering()) idle = 0
  }
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** What lies in the outboxes of all tabs, as plain data. */
    sentEntries: ReturnType<typeof plain>[]
  }
}

function plain({ key, kind: { entity }, content: { values, lines, words, next }, before, id, isMissing }: NewEntry) {
  const withoutPasswords = Object.fromEntries(Object.entries(values).filter(([name]) => !/password/i.test(name)))
  const content: SentContent = { values: withoutPasswords, lines, words, next }
  const { owner } = presentCredentials()
  return { key, entity, content, before, id, isMissing, owner, tab: nameOfTab(), sentAt: Date.now() }
}

const kept = () => (storage.get('sentEntries') ?? []).filter(({ sentAt }) => Date.now() - sentAt < day)

function save(entry: NewEntry) {
  if (!entry.kind.isKept) return
  storage.set('sentEntries', [...kept().filter(({ key }) => key !== entry.key), ...outbox.has(entry) ? [plain(entry)] : []])
}

/** Goes on with what was on its way when the client, or another tab of it, was closed. */
export function followKept() {
  for (const { key, tab } of kept()) {
    void afterTab(tab, async () => {
      const left = kept().find(each => each.key === key)
      if (left?.owner !== presentCredentials().owner || [...outbox].some(entry => entry.key === key)) return
      const { entity, content, before, id, isMissing } = left
      const entry = new NewEntry(kindOf(entity, content.values))
      entry.putIn({ key, content, before, id, isMissing })
      void follow(entry)
    })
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
export async function tellStored({ entity, hasPage }: EntryKind, id = '', content: string) {
  if (!id || !hasPage) await notice(content)
  else if (await communalModalBox({ content, confirmText: '查看', cancelText: '知道了' })) emitEvent('entryWanted', { entity, id })
}

/** It also takes the place of the loading indicator: nobody has to stay. */
export const tellLooking = () => toast('没有收到服务器的答复，正在核对是否已经保存', 3000)

const idIn = ({ data }: ResponseData): string => {
  const { record_id, entityId } = data as { record_id?: string; entityId?: string } ?? {}
  return record_id || entityId || ''
}

/** Sends what nobody can change here once it is stored. */
export async function sendOnce<Content extends SentContent>(entry: NewEntry<Content>, now: Content, transmit: () => Promise<ResponseData>) {
  const reply = await entry.send(now, transmit)
  if (!reply.success) return reply
  entry.finish()
  await entry.tellOutdated(now)
  return reply
}

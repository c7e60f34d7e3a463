import { type EntryKind, kindOf, type ListedEntry } from './entryKinds.ts'
import { firstWords, holdsContent, type SentContent } from './sameContent.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { isLost, type ResponseData } from '@/core/request/types.ts'
import { onSessionReset, presentCredentials, rememberUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { actionSheet, afterTab, currentPage, emitEvent, isAnswering, isAtText, nameOfTab, notice, type Page, pause } from '@/platform/index.ts'
import { recordChanged } from '@/utils/changes.ts'

/** A new entry that went out. */
export interface SentEntry<Content extends SentContent = SentContent> {
  key: number
  kind: EntryKind
  content: Content
  /** What its user had of that kind before they began, the newest first. */
  before?: readonly ListedEntry[]
  /** Where it was typed; nowhere, if the client was started again since. */
  page?: Page
  /** The server has it. Empty where that did not say which it is. */
  id?: string
  /** What its user has read of it: that it is not there so far, and perhaps that it went out a second time then. */
  told?: 'missing' | 'repeated'
  /** Its user has typed the same again, and is about to be asked about it. */
  isAwaited?: boolean
  /** Settles when the server has answered, or was asked what became of it. */
  outcome?: Promise<unknown>
  search?: Promise<string | undefined | null>
}

/** The same as plain data, which outlives the client. */
interface KeptEntry extends Pick<SentEntry, 'key' | 'content' | 'before' | 'told'> {
  owner: string
  tab: string
  sentAt: number
  entity: string
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** What may have reached the server, though its user does not know so far. */
    sentEntries: KeptEntry[]
  }
}

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    /** The user wants to see what is stored. */
    entryWanted: { entity: string; id: string }
  }
}

/** A server that answers too late may still store what it was sent. */
const patience = 60_000
const day = 24 * 60 * 60_000

/** Each is here until its user knows what became of it. Those that were found after their page was left stay: they may be typed again. */
export const entries = new Set<SentEntry>()
/** By their ids, the keys of those that were found. */
const found = new Map<string, number>()
onSessionReset(() => {
  entries.clear()
  found.clear()
})

const kept = () => (storage.get('sentEntries') ?? []).filter(({ sentAt }) => Date.now() - sentAt < day)

const withoutPasswords = ({ values, lines, words, next }: SentContent): SentContent =>
  ({ values: Object.fromEntries(Object.entries(values).filter(([name]) => !/password/i.test(name))), lines, words, next })

export function keep<Sent extends SentEntry>(sent: Sent): Sent {
  const { key, kind: { entity, isKept }, content, before, told } = sent
  entries.add(sent)
  if (!isKept) return sent
  const { owner } = presentCredentials()
  const plain = { key, owner, tab: nameOfTab(), sentAt: Date.now(), entity, content: withoutPasswords(content), before, told }
  storage.set('sentEntries', [...kept(), plain])
  return sent
}

export function forget(sent: SentEntry) {
  // Another user may have signed in since.
  if (entries.delete(sent) && sent.kind.isKept) storage.set('sentEntries', kept().filter(({ key }) => key !== sent.key))
}

export function claim(sent: SentEntry, id: string): string {
  found.set(id, sent.key)
  return sent.id = id
}

/** Asks until the server answers, which may take long without a network. */
export async function answerTo<Data>(ask: () => Promise<ResponseData<Data>>): Promise<ResponseData<Data>> {
  const isSameUser = rememberUser()
  for (let left = 3; ; left--) {
    const reply = await quietly(ask)
    // A server that sends something else than answers may do so for long.
    if (!isLost(reply) || reply.reason === 'http' && left <= 1) return reply
    await pause(2000)
    if (!isSameUser()) return reply
  }
}

/** Of what nobody noted before, only the newest can be it. */
const newest = 5

/** The id of an entry that has arrived; undefined when it is not there, null when nobody can say now. */
export const lookFor = (sent: SentEntry) => sent.search ??= search(sent).finally(() => { sent.search = undefined })

async function search(sent: SentEntry): Promise<string | undefined | null> {
  const { key, kind: { list, read }, content, before, id: isStored } = sent
  const listed = await answerTo(() => list(before?.[0]?.createdOn))
  // An answer without data may stand for an empty list, or for a server in trouble.
  if (!listed.success || listed.isBlank) return null
  const later = before ? listed.data.filter(({ id }) => !before.some(each => each.id === id)) : listed.data.slice(0, newest)
  const replies = read ? await Promise.all(later.map(({ id }) => answerTo(() => read(id, Object.keys(content.values))))) : []
  if (replies.some(isLost)) return null

  const candidates = later.map((entry, index) => ({ ...entry, stored: replies[index]?.data }))
    // The user can read whatever they made.
    .filter(({ id }, index) => (found.get(id) ?? key) === key && replies[index]?.success !== false)
  const equal = candidates.find(({ stored }) => !stored || holdsContent(stored, content))
  if (equal && (before || isStored !== undefined)) return claim(sent, equal.id)
  // A colleague may have corrected it.
  const corrected = before ? candidates.filter(({ createdOn, modifiedOn }) => createdOn !== modifiedOn) : []
  for (const { id, createdOn, stored } of equal ? [equal] : corrected) {
    if (sent.page !== currentPage.value) await whileBusy()
    const isIt = await isSent(createdOn, firstWords(stored?.entityMessage ?? [], content.values))
    if (isIt !== false) return isIt && claim(sent, id)
  }
  return undefined
}

/** Null when the user did not say. */
export async function isSent(createdOn = '', words = ''): Promise<boolean | null> {
  const entry = [createdOn && `${createdOn} 创建的`, words && `“${words.slice(0, 40)}”`].join('')
  const answer = await actionSheet(['是，就是刚才那条', '不是'], `刚才没有收到服务器的答复。${entry || '已有的一条'}是刚才提交的内容吗？`)
  return answer === null ? null : answer === 0
}

export const nameOf = ({ words }: SentContent) => words ? `“${words.slice(0, 40)}”` : '刚才的内容'

/** Other things are shown with what they are about. */
export const hasPage = ({ isKept, entity }: EntryKind) => !!isKept && entity !== 'Comment' && entity !== 'GoldReward'

/** Tells the user about something that is stored, and shows it if they want that. */
export async function tellStored(kind: EntryKind, id: string, content: string) {
  if (!id || !hasPage(kind)) await notice(content)
  else if (await communalModalBox({ content, confirmText: '查看', cancelText: '知道了' })) emitEvent('entryWanted', { entity: kind.entity, id })
}

/** News that nobody waits for shall not take a half-typed word, nor the place of another question. */
export async function whileBusy(isBusy = () => false) {
  while (isAtText() || isAnswering() || isBusy()) await pause(500)
}

/** Tells those who have left its page what became of an entry. On the page, the next tap finds it. */
export async function follow(sent: SentEntry) {
  const { kind, content, page, told } = sent
  let id = sent.id ?? (told ? undefined : await lookFor(sent))
  if (id === undefined || id === null) {
    await pause(patience)
    if (!entries.has(sent)) return
    id = await lookFor(sent)
  }
  if (id) recordChanged({ entity: kind.entity, id, how: 'created' })
  if (id !== undefined || !told) await whileBusy(() => entries.has(sent) && (page === currentPage.value || !!sent.isAwaited))
  if (!entries.has(sent)) return
  forget(sent)
  const name = nameOf(content)
  const { next = kind.isWhole ? '' : '之后的步骤（如提交审批）' } = content
  if (id === undefined) return told || notice(`${name}没有保存，请重新填写`)
  if (id === null) return notice(`暂时查不到${name}是否已经保存，请核对`)
  entries.add(sent)
  await tellStored(kind, id, told === 'repeated'
    ? `${name}保存了两次，请删除多余的一条`
    : `${name}已经保存${next && `。${next}可能没有完成，请核对`}`)
}

/** Goes on with what was on its way when the client, or another tab of it, was closed. */
export function followKept() {
  const own = () => kept().filter(({ owner, key }) => owner === presentCredentials().owner && ![...entries].some(sent => sent.key === key))
  for (const name of new Set(own().map(({ tab }) => tab))) {
    void afterTab(name, () => Promise.all(own().filter(({ tab }) => tab === name).map(({ key, content, before, told, entity }) => {
      const sent: SentEntry = { key, content, before, told, kind: kindOf(entity, content.values) }
      entries.add(sent)
      sent.outcome = lookFor(sent)
      return follow(sent)
    })))
  }
}

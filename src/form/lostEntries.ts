import { type EntryKind, type ListedEntry, sources } from './entryKinds.ts'
import { firstWords, holdsContent, type SentContent, type StoredContent } from './sameContent.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { isLost, type ResponseData } from '@/core/request/types.ts'
import { onSessionReset, presentCredentials, rememberUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { actionSheet, emitEvent, notice, pause } from '@/platform/index.ts'
import { recordChanged } from '@/utils/changes.ts'

/** What a user had of a kind before they began. */
export interface Before {
  ids: readonly string[]
  /** When the newest of them was made, by the server's clock. */
  since?: string
  /** It came after the entry had gone out, which may be among these. */
  isLate?: boolean
}

/** A new entry that went out, until somebody knows what became of it. */
export interface SentEntry<Content extends SentContent = SentContent> {
  key: number
  kind: EntryKind
  content: Content
  before?: Before
  /** The server has it. The id is empty where the server did not say which it is. */
  id?: string
  /** Settles when the server has answered, or was asked what became of it. */
  outcome?: Promise<unknown>
  /** Its page is gone, or lies under another one. */
  isLeft(): boolean
}

/** The same as plain data, which outlives the client. */
interface KeptEntry extends Pick<SentEntry, 'key' | 'content' | 'before'> {
  owner: string
  sentAt: number
  entity: string
  source: NonNullable<EntryKind['source']>
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** What may have reached the server, though nobody knows so far. */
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

export const entries = new Set<SentEntry>()
/** The ids of entries of which it is known who sent them. */
const known = new Set<string>()
onSessionReset(() => {
  entries.clear()
  known.clear()
})

const kept = () => (storage.get('sentEntries') ?? []).filter(({ sentAt }) => Date.now() - sentAt < day)
const without = (key: number) => kept().filter(each => each.key !== key)

const withoutPasswords = ({ values, lines, words, next }: SentContent): SentContent =>
  ({ values: Object.fromEntries(Object.entries(values).filter(([name]) => !/password/i.test(name))), lines, words, next })

export function keep<Content extends SentContent>(sent: SentEntry<Content>): SentEntry<Content> {
  const { key, kind: { entity, source }, content, before } = sent
  entries.add(sent)
  if (source) {
    const { owner } = presentCredentials()
    storage.set('sentEntries', [...kept(), { key, owner, sentAt: Date.now(), entity, source, content: withoutPasswords(content), before }])
  }
  return sent
}

export function forget(sent: SentEntry) {
  // Another user may have signed in since.
  if (entries.delete(sent) && sent.kind.source) storage.set('sentEntries', without(sent.key))
}

/** Who has left may type the same again, and is asked about this one then. */
export function settle(sent: SentEntry, id: string): string {
  forget(sent)
  known.add(id)
  sent.id = id
  if (sent.isLeft()) entries.add(sent)
  return id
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

interface Candidate extends ListedEntry {
  stored?: StoredContent
  /** Certainly not there before. */
  isNew: boolean
}

/** Of what nobody noted in time, only the newest can be it. */
const newest = 5

/** What may have become of an entry, the newest first; null when the server does not tell. */
async function readCandidates({ kind, content, before }: SentEntry): Promise<Candidate[] | null> {
  const listed = await answerTo(() => kind.list(before?.since))
  // An answer without data may stand for an empty list, or for a server in trouble.
  if (!listed.success || listed.isBlank) return null
  const all = listed.data.map(entry => ({ ...entry, isNew: !!before && !before.ids.includes(entry.id) }))
  const sought = before && !before.isLate ? all.filter(({ isNew }) => isNew) : all.slice(0, newest)
  const { read } = kind
  if (!read) return sought
  const replies = await Promise.all(sought.map(({ id }) => answerTo(() => read(id, Object.keys(content.values)))))
  // The user can read whatever they made.
  return replies.some(isLost) ? null : sought.flatMap((entry, index) => replies[index]!.success ? { ...entry, stored: replies[index]!.data } : [])
}

/** The id of an entry that has arrived; undefined when it is not there, null when nobody can say now. */
export async function lookFor(sent: SentEntry): Promise<string | undefined | null> {
  const candidates = (await readCandidates(sent))?.filter(({ id }) => !known.has(id))
  if (!candidates) return null
  const holds = ({ content }: SentEntry) => ({ stored }: Candidate) => !stored || holdsContent(stored, content)
  const equals = candidates.filter(holds(sent))
  const certain = equals.find(({ isNew }) => isNew || sent.id === '')
  if (certain) return settle(sent, certain.id)

  const others = [...entries].filter(({ kind }) => kind.entity === sent.kind.entity)
  const corrected = candidates.filter(entry =>
    entry.isNew && entry.modifiedOn !== entry.createdOn && !others.some(other => holds(other)(entry)))
  for (const { id, createdOn, stored } of equals.length ? equals.slice(0, 1) : corrected) {
    const isIt = await isSent(createdOn, equals.length ? undefined : firstWords(stored!.entityMessage, sent.content.values))
    if (isIt === null) return null
    if (isIt) return settle(sent, id)
  }
  return undefined
}

/** Null when the user did not say. */
export async function isSent(createdOn = '', otherWords?: string): Promise<boolean | null> {
  const question = otherWords === undefined
    ? `已有一条相同的内容，创建于 ${createdOn}，是它吗？`
    : `${createdOn && `${createdOn} 创建的`}“${otherWords.slice(0, 40)}”是刚才提交的内容吗？同事可能已经修改过它。`
  const answer = await actionSheet(['是，就是刚才那条', '不是'], `刚才没有收到服务器的答复。${question}`)
  return answer === null ? null : answer === 0
}

export const nameOf = ({ words }: SentContent) => words ? `“${words.slice(0, 40)}”` : '刚才的内容'

/** A comment is shown with what it is about. */
const isPage = ({ source, entity }: EntryKind) => !!source && entity !== 'Comment'

/** Tells the user about something that is stored, and shows it if they want that. */
export async function tellStored({ kind }: Pick<SentEntry, 'kind'>, id: string, content: string) {
  if (!id || !isPage(kind)) await notice(content)
  else if (await communalModalBox({ content, confirmText: '查看', cancelText: '知道了' })) emitEvent('entryWanted', { entity: kind.entity, id })
}

/**
 * Tells what became of an entry whose form may be gone. If it is not there at first, the server may still be at work. `isTold`
 * says that this first look has been, and that the user knows.
 */
export async function follow(sent: SentEntry, isTold: boolean) {
  const isOpen = () => entries.has(sent) && sent.id === undefined
  let id = isTold ? undefined : await lookFor(sent)
  if (id === undefined) {
    await pause(patience)
    if (!isOpen()) return
    id = await lookFor(sent)
  }
  if (id) {
    recordChanged({ entity: sent.kind.entity, id, how: 'created' })
    const { next = '之后的步骤（如提交审批）' } = sent.content
    return tellStored(sent, id, `${nameOf(sent.content)}已经保存${next && `。${next}可能没有完成，请核对`}`)
  }
  if (!isOpen()) return
  forget(sent)
  if (!isTold) await notice(id === null ? `暂时查不到${nameOf(sent.content)}是否已经保存，请核对` : `${nameOf(sent.content)}没有保存，请重新填写`)
}

/** Goes on with what was on its way when the client closed. */
export function followKept() {
  const { owner } = presentCredentials()
  const live = new Set([...entries].map(({ key }) => key))
  for (const { key, content, before, source, entity } of kept().filter(each => each.owner === owner && !live.has(each.key))) {
    const sent: SentEntry = { key, content, before, kind: sources[source](entity), isLeft: () => true }
    entries.add(sent)
    sent.outcome = follow(sent, false)
  }
}

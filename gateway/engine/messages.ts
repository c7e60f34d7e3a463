import type { MessageKind } from '../../src/services/messages.ts'
import { entityNamed } from '../entities/index.ts'
import { type User, users } from '../organisation/people.ts'
import { state } from '../state.ts'
import { nameOf } from './records.ts'
import { type Found, rightsOn, visibleRecords } from './rights.ts'
import { stored } from './values.ts'

export interface Message {
  id: string
  kind: MessageKind
  about: Found
  content: string
  on: string
  isRead: boolean
}

/** The messages of each user, the newest first. */
const boxes = state(() => new Map<string, Message[]>())

export function messagesOf(user: User): Message[] {
  const known = boxes().get(user.userId)
  if (known) return known
  const box = firstMessages(user)
  boxes().set(user.userId, box)
  return box
}

/** Tells colleagues of the same company; nobody is told of what they did themselves. */
export function tell(from: User, receivers: string[], kind: MessageKind, about: Found, say: (title: string) => string) {
  for (const userId of new Set(receivers)) {
    const user = users().find(each => each.userId === userId)
    if (!user || user === from) continue
    const content = say(titleOf(user, about))
    messagesOf(user).unshift({ id: crypto.randomUUID(), kind, about, content, on: stored(new Date(), 5), isRead: false })
  }
}

/** A record as people speak of it. */
export const titleOf = ({ oid }: User, { entity, record }: Found) => `${entity.label}“${nameOf(oid, entity, record[entity.id]!)}”`

const unread = 57
const news = [
  { kind: 'Assign', entity: 'Account', say: (title: string) => `${title}已分配给您` },
  { kind: 'Audit', entity: 'SalesOrder', say: (title: string) => `${title}已通过审批` },
  { kind: 'Share', entity: 'Contact', say: (title: string) => `同事向您共享了${title}` },
] as const
const threeHours = 3 * 3_600_000

/** What a user finds at the start: news of the last days about records that they may see, the older ones read. */
function firstMessages(user: User): Message[] {
  const visible = news.filter(({ entity }) => rightsOn(user, entityNamed(entity)).sees !== 'nothing')
  const records = new Map(visible.map(({ entity }) => [entity, visibleRecords(user, entityNamed(entity))]))
  // A company that has just registered has no records to tell of.
  const sources = visible.filter(({ entity }) => records.get(entity)!.length)
  return Array.from({ length: sources.length && unread + 20 }, (_, index) => {
    const { kind, entity, say } = sources[index % sources.length]!
    const found = records.get(entity)!
    const about = { entity: entityNamed(entity), record: found[Math.floor(index / sources.length) % found.length]! }
    return {
      id: `news-${index + 1}`,
      kind,
      about,
      content: say(titleOf(user, about)),
      on: stored(new Date(Date.now() - (index + 1) * threeHours), 5),
      isRead: index >= unread,
    }
  })
}

import type { Draft } from './draft.ts'
import type { FeedKind, Item } from './item.ts'
import type { Cells } from './readItem.ts'
import type { Named } from '@/utils/choosePeople.ts'

/**
 * How a type of items differs from others. Its folder also has the form below its text (`Editor.vue`) and, where it shows more than
 * others in feeds and on its page, a `Card.vue`.
 */
export interface ItemType {
  kind: FeedKind
  /** Its code in the menu of types; empty for all that have no description of their own. */
  type: string
  /** For types that the server sends without a name. */
  name?: string
  /** The headings of its two texts. */
  titles?: readonly [text: string, plan: string]
  /** The headings on cards, where they differ from those in the form. */
  titlesOnCard?: readonly [text: string, plan: string]
  /** Its `Card.vue` comes right after the text, not last. */
  isCardFirst?: boolean
  /** The author's superior is to review or decide it, unless somebody else is named. */
  asksSuperior?: boolean
  /** Takes over the customer of its related record. */
  takesCustomer?: boolean
  hasCosts?: boolean
  /** The company can switch off the lists below it, such as comments. */
  isClosable?: boolean

  /** Reads what no other type has. `services/event/fields.ts` has to ask for these fields, or the card stays empty. */
  read?(cells: Cells): Partial<Item> & object
  /** Texts that stand among the facts of a card; empty ones are left out. */
  facts?(item: Item): readonly string[]
  /** What a new one starts with. */
  start?(): Partial<Draft> & object
  /** What the form starts with when its author changes it. */
  edit?(item: Item): Partial<Draft> & object
  /** Why it cannot be sent yet. */
  mistake?(draft: Draft): string | undefined
  /** Its own fields, as the server wants them; for people, their ids go out. */
  send?(draft: Draft, now: number): Record<string, string | number | undefined | Named[]>
  /** Takes over what colleagues did since, where the server keeps that in one value with what the author writes, as votes do. */
  renew?(draft: Draft, stored: Draft): Partial<Draft> & object
}

const folders = import.meta.glob<readonly ItemType[]>('./*/index.ts', { eager: true, import: 'default' })
const types = new Map<string, ItemType & { folder: string }>(Object.entries(folders).flatMap(([path, described]) =>
  described.map(type => [`${type.kind} ${type.type}`, { ...type, folder: path.split('/')[1]! }])))

export const itemType = ({ kind, type }: Pick<Item, 'kind' | 'type'>) => types.get(`${kind} ${type}`) ?? types.get(`${kind} `)!

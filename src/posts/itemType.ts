import type { Draft } from './draft.ts'
import type { FeedKind, Item } from './item.ts'
import type { Cells } from './readItem.ts'
import type { Named } from '@/utils/choosePeople.ts'

/**
 * What is particular to a type of items. Beside it, its folder has what follows the text in forms (`Editor.vue`), and what it alone
 * shows in feeds and on its page (`Card.vue`).
 */
export interface ItemType {
  kind: FeedKind
  /** Its code in the menu of types; empty for all that have no description of their own. */
  type: string
  /** Where the server gives it none. */
  name?: string
  /** Stand above its text and the plan that goes with it. */
  titles?: readonly [text: string, plan: string]
  /** The same on cards, where it differs. */
  titlesOnCard?: readonly [text: string, plan: string]
  /** Its `Card.vue` comes right after the text, not last. */
  isCardFirst?: boolean
  /** The author's superior is to review or decide it, unless somebody else is named. */
  asksSuperior?: boolean
  /** Takes over the customer of its related record. */
  takesCustomer?: boolean
  hasCosts?: boolean
  /** The company can close it to what colleagues have to say. */
  isClosable?: boolean

  /** Reads what no other type has. `services/event/fields.ts` has to ask for these fields, or the card stays empty. */
  read?(cells: Cells): Partial<Item> & object
  /** Texts that stand among the facts of a card; empty ones are left out. */
  facts?(item: Item): readonly string[]
  /** What a new one starts with. */
  start?(): Partial<Draft> & object
  /** What its author finds in the form to change it. */
  edit?(item: Item): Partial<Draft> & object
  /** Why it cannot be sent yet. */
  mistake?(draft: Draft): string | undefined
  /** Of people, the server gets the ids. */
  send?(draft: Draft, now: number): Record<string, string | number | undefined | Named[]>
  /** What others did with it since, where that is stored in one value with what its author writes. */
  renew?(draft: Draft, stored: Draft): Partial<Draft> & object
}

const folders = import.meta.glob<readonly ItemType[]>('./*/index.ts', { eager: true, import: 'default' })
const types = new Map<string, ItemType & { folder: string }>(Object.entries(folders).flatMap(([path, described]) =>
  described.map(type => [`${type.kind} ${type.type}`, { ...type, folder: path.split('/')[1]! }])))

export const itemType = ({ kind, type }: Pick<Item, 'kind' | 'type'>) => types.get(`${kind} ${type}`) ?? types.get(`${kind} `)!

import { markRaw, reactive, shallowReactive } from 'vue'
import { type FeedQuery, readItems, rereadItems } from './feedQuery.ts'
import { entityOf, type FeedKind, type Item } from './item.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { createPager } from '@/utils/pager.ts'

export type ItemList = ReturnType<typeof createItemList>

/** An item holds its own id, and those of its author, its customer and all else that it names. */
function holdsAny(item: Item, ids: readonly string[]): boolean {
  const text = JSON.stringify(item)
  return ids.some(id => text.includes(`"${id}"`))
}

/** The items that meet what `criteria` asks for, page by page. */
export function createItemList(kind: FeedKind, criteria: () => FeedQuery) {
  const entity = entityOf(kind)

  const pager = createPager<Item>({
    counts: 'records',
    joins: true,
    key: ({ id }) => id,
    load: first => readItems(kind, criteria(), first),
  })

  /** Shows what became of items, and of the records that they name, each in its place. Null when some could not be read. */
  async function follow(changes: readonly RecordChange[]): Promise<true | null> {
    const mine = changes.filter(change => change.entity === entity)
    if (mine.some(({ id, how }) => !id || how === 'created')) {
      await pager.refresh()
      return true
    }
    await drop(mine.flatMap(({ id, how }) => how === 'deleted' ? id! : []))
    const ids = changes.flatMap(({ id }) => id ?? [])
    return reread(pager.rows.value.filter(item => holdsAny(item, ids)).map(({ id }) => id), mine.flatMap(({ id }) => id ?? []))
  }

  /** All together: one customer may stand on many cards. `touched` are those that were changed themselves. */
  async function reread(ids: readonly string[], touched: readonly string[]): Promise<true | null> {
    const listed = await rereadItems(kind, ids, touched, criteria().condition)
    if (!listed) return null
    // Whoever has searched for a former name, or completed a to-do, still sees it.
    const left = ids.filter(id => !listed.some(item => item.id === id))
    const others = await rereadItems(kind, left, touched)
    if (!others) return null
    pager.moveUp(others.length)
    const fresh = new Map([...listed, ...others].map(item => [item.id, item]))
    pager.rows.value = pager.rows.value.map(item => fresh.get(item.id) ?? item)
    await drop(left.filter(id => !fresh.has(id)))
    return true
  }

  async function drop(ids: readonly string[]) {
    const isGone = ({ id }: Item) => ids.includes(id)
    if (pager.rows.value.some(isGone)) await pager.drop(isGone)
  }

  return reactive({
    kind, items: pager.rows, state: pager.state, start: pager.start, refresh: pager.refresh, next: pager.next, stop: pager.stop,
    reach: pager.reach, follow, heights: markRaw(new Map<string | undefined, number>()),
  })
}

/** The lists that open pages show: an item finds its neighbours in the one from which it was opened. */
const shownLists = shallowReactive<ItemList[]>([])

export function showList(list: ItemList): () => void {
  shownLists.push(list)
  return () => void shownLists.splice(shownLists.indexOf(list), 1)
}

export const listWith = (id: string) => shownLists.findLast(({ items }) => items.some(item => item.id === id))

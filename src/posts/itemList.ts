import { reactive, shallowReactive } from 'vue'
import { type FeedQuery, readItems, readListed, rereadItem } from './feedQuery.ts'
import { entityOf, type FeedKind, type Item } from './item.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { createPager } from '@/utils/pager.ts'

export type ItemList = ReturnType<typeof createItemList>

/** Whoever wrote an item, its customer and all else that it names stand in it with their ids. */
function namesAny(item: Item, ids: readonly string[]): boolean {
  const text = JSON.stringify(item)
  return ids.some(id => text.includes(`"${id}"`))
}

/** The items that meet what `criteria` asks for, page by page. */
export function createItemList(kind: FeedKind, criteria: () => FeedQuery) {
  const entity = entityOf(kind)
  /** Still shown, but gone from the server's list, such as completed to-dos: the next page starts earlier by so many. */
  const unlisted = new Set<string>()

  const pager = createPager<Item>({
    counts: 'records',
    key: ({ id }) => id,
    async load(position) {
      const items = await readItems(kind, criteria(), position && pager.rows.value.length - unlisted.size)
      if (items && !position) unlisted.clear()
      return items
    },
  })

  /** Shows what became of items, and of the records that they name, each in its place. */
  async function follow(changes: readonly RecordChange[]) {
    const mine = changes.filter(change => change.entity === entity)
    if (mine.some(({ id, how }) => !id || how === 'created')) return void await pager.refresh()
    const isShown = ({ id }: RecordChange) => pager.rows.value.some(item => item.id === id)
    await drop(mine.filter(({ how }) => how === 'deleted').filter(isShown).map(({ id }) => id!))
    const own = new Set(mine.filter(isShown).map(({ id }) => id!))
    const ids = changes.flatMap(({ id }) => id ?? [])
    await Promise.all([...[...own].map(reread), renew(pager.rows.value.filter(item => !own.has(item.id) && namesAny(item, ids)))])
  }

  /** One customer may stand on many cards: they are read together. */
  async function renew(items: readonly Item[]) {
    if (!items.length) return
    const listed = await readListed(kind, items.map(({ id }) => id), criteria())
    const isFound = ({ id }: Item) => listed.some(item => item.id === id)
    // Whoever searches for the old name still sees them.
    const others = await readListed(kind, items.filter(item => !isFound(item)).map(({ id }) => id), { condition: '' })
    listed.forEach(({ id }) => unlisted.delete(id))
    others.forEach(({ id }) => unlisted.add(id))
    show([...listed, ...others])
  }

  function show(items: readonly Item[]) {
    const renewed = new Map(items.map(item => [item.id, item]))
    pager.rows.value = pager.rows.value.map(item => renewed.get(item.id) ?? item)
  }

  async function reread(id: string) {
    const [found, stays] = await Promise.all([rereadItem(kind, id), readListed(kind, [id], criteria())])
    if (!found) return
    const [item] = found
    if (!item) return drop([id])
    if (stays.length) unlisted.delete(id)
    else unlisted.add(id)
    show([item])
  }

  async function drop(ids: readonly string[]) {
    ids.forEach(id => unlisted.delete(id))
    if (ids.length) await pager.drop(({ id }) => ids.includes(id))
  }

  return reactive({
    kind, items: pager.rows, state: pager.state, start: pager.start, refresh: pager.refresh, next: pager.next, stop: pager.stop,
    follow,
  })
}

/** The lists that open pages show: an item finds its neighbours in the one from which it was opened. */
const shownLists = shallowReactive<ItemList[]>([])

export function showList(list: ItemList): () => void {
  shownLists.push(list)
  return () => void shownLists.splice(shownLists.indexOf(list), 1)
}

export const listWith = (id: string) => shownLists.findLast(({ items }) => items.some(item => item.id === id))

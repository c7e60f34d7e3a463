import { reactive, shallowReactive } from 'vue'
import { type FeedQuery, isListed, readItems, rereadItem } from './feedQuery.ts'
import { entityOf, type FeedKind, type Item } from './item.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { createPager } from '@/utils/pager.ts'

export type ItemList = ReturnType<typeof createItemList>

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

  /** Shows what became of items, each in its place. */
  async function follow(changes: readonly RecordChange[]) {
    const mine = changes.filter(change => change.entity === entity)
    if (mine.some(({ id, how }) => !id || how === 'created')) return void await pager.refresh()
    const isShown = ({ id }: RecordChange) => pager.rows.value.some(item => item.id === id)
    await drop(mine.filter(({ how }) => how === 'deleted').filter(isShown).map(({ id }) => id!))
    await Promise.all([...new Set(mine.filter(isShown).map(({ id }) => id!))].map(reread))
  }

  async function reread(id: string) {
    const [found, stays] = await Promise.all([rereadItem(kind, id), isListed(kind, criteria(), id)])
    if (!found) return
    const [item] = found
    if (!item) return drop([id])
    if (stays) unlisted.delete(id)
    else unlisted.add(id)
    pager.rows.value = pager.rows.value.map(each => each.id === id ? item : each)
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

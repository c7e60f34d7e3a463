import type { EntryList, Item } from './item.ts'
import { navigateTo } from '@/platform/index.ts'

/** The lists under an item by the numbers that addresses have for them. */
export const sections: Record<string, EntryList> = { 1: 'likes', 2: 'rewards', 3: 'comments', 4: 'todos', 5: 'history' }

/** Shows an item with one of the lists under it; whoever opens it out of a list names that, and can go on to its neighbours. */
export const openItem = ({ kind, id }: Pick<Item, 'kind' | 'id'>, section?: EntryList) => navigateTo({
  path: '/views/communal/communal-content',
  query: { entity: kind, id, index: Object.keys(sections).find(index => sections[index] === section) },
})

import type { EntryList, Item, ItemKind } from './item.ts'
import { navigateTo } from '@/platform/index.ts'

/** Page addresses name the lists by these numbers. */
export const sections: Record<string, EntryList> = { 1: 'likes', 2: 'rewards', 3: 'comments', 4: 'todos', 5: 'history' }

const labels: Record<EntryList, string> = { comments: '评论', likes: '点赞', rewards: '打赏', todos: '待办', history: '审批历史' }

export function entryLists(kind: ItemKind) {
  const lists: EntryList[] = kind === 'Approval'
    ? ['history', 'comments']
    : ['comments', 'likes', 'rewards', ...kind === 'Fresh' ? [] : ['todos' as const]]
  return lists.map(list => ({ list, label: labels[list] }))
}

let lastSection: EntryList = 'comments'

/** The next item opens with the list that was looked at last. */
export const keepSection = (section: EntryList) => void (lastSection = section)

/** A list that the kind lacks gives way to the comments. */
export function startSection(kind: ItemKind, wanted: EntryList | undefined = kind === 'Approval' ? 'history' : lastSection): EntryList {
  return entryLists(kind).some(({ list }) => list === wanted) ? wanted : 'comments'
}

/** With a `section`, the page starts with that list, and leads on to the neighbours in the feed from which the item was opened. */
export const openItem = ({ kind, id }: Pick<Item, 'kind' | 'id'>, section?: EntryList) => navigateTo({
  path: '/views/communal/communal-content',
  query: { entity: kind, id, index: Object.keys(sections).find(index => sections[index] === section) },
})

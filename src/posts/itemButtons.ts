/*
 * Derives the buttons from the item's kind, its state and the user's rights, without a request or
 * any kept state. Feed posts and applications have their own branch, and the rest share the last
 * one; the order in each array is the order returned.
 */
import { type Item, taskType } from './item.ts'
import type { EntityAuthority } from '@/services/universal/entities.ts'

export type ItemButton =
  | 'comment' | 'like' | 'review' | 'reward' | 'edit' | 'delete' | 'todo'
  | 'agree' | 'refuse' | 'reconsider' | 'withdraw' | 'submit'

/** What a user can do with an item, the most usual first. The server has the last word. */
export function buttonsOf(item: Item, { comment, create, update, delete: mayDelete }: EntityAuthority, userId: string): ItemButton[] {
  const { kind, finished } = item
  // An empty array spreads to nothing, so a failed test leaves no gap in the row.
  const when = (test: unknown, ...buttons: ItemButton[]) => test ? buttons : []
  if (kind === 'Fresh') {
    return [...when(comment, 'comment'), 'like', ...when(item.report?.reviewer?.id === userId, 'review'), 'reward', 'edit', 'delete']
  }
  if (kind === 'Approval') {
    // Whoever is both applicant and approver gets both groups: at '0', agree, refuse and
    // reconsider, then withdraw.
    const isMine = item.createdBy.id === userId
    return [
      ...when(comment, 'comment'),
      ...when(item.approver?.id === userId && finished !== '1', 'agree', 'refuse', 'reconsider'),
      ...when(isMine && finished !== '2', 'withdraw'),
      ...when(isMine && finished === '2', 'submit'),
      ...when(update, 'edit'), ...when(mayDelete, 'delete'),
    ]
  }
  return [
    'like', ...when(comment, 'comment'), ...when(create, 'todo'), ...when(item.type !== taskType, 'reward'),
    ...when(update, 'edit'), ...when(mayDelete, 'delete'),
  ]
}

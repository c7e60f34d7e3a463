/*
 * Prepares an empty comment for an item or record and posts it once it has content and its files
 * are in order. The same `Comment` object carries the writing, its target and its outbox entry
 * from the blank form to the request.
 */
import type { Writing } from './draft.ts'
import type { Entry } from './entries.ts'
import { audienceOf, blankWriting, sentUploads } from './writing.ts'
import { wholeLetters } from '@/core/wholeLetters.ts'
import { missingFiles } from '@/fields/files.ts'
import { tellAt } from '@/form/atPage.ts'
import { writtenKind } from '@/form/entryKinds.ts'
import { NewEntry, sendOnce } from '@/form/outbox.ts'
import type { Page } from '@/platform/index.ts'
import { comment_addNewModule } from '@/services/event/items.ts'

/** What is said about an item or a record, or in answer to another comment. */
export interface Comment extends Writing {
  entry: NewEntry
  objectId: string
  answered?: Entry
}

/**
 * The entry is made together with the form, not when posting, so another try with the same comment
 * hands the same entry to `sendOnce`.
 */
export const blankComment = (objectId: string, answered?: Entry, page?: Page): Comment =>
  ({ ...blankWriting(), page, entry: new NewEntry(writtenKind('Comment'), { page }), objectId, answered })

/** Null once the user knows why the comment was not posted. */
export async function postComment(comment: Comment): Promise<true | null> {
  const { page, objectId, answered, pictures, files } = comment
  const text = wholeLetters(comment.text)
  // Pictures or files alone are enough; text of nothing but spaces counts as none.
  const isEmpty = !text.trim() && !pictures.length && !files.length
  const mistake = isEmpty ? '内容不能为空' : missingFiles([...pictures, ...files])
  if (mistake) return tellAt(page, mistake)
  // `parentCommentId` is left out entirely unless another comment is answered.
  const values = { objectId, content: text, ...sentUploads(comment), ...answered && { parentCommentId: answered.id } }
  const { success, msg } = await sendOnce(comment.entry, { values, words: text }, () =>
    comment_addNewModule('Comment', ...audienceOf(comment), values))
  return success || tellAt(page, msg)
}

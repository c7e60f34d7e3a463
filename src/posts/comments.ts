import type { Writing } from './draft.ts'
import type { Entry } from './entries.ts'
import { audienceOf, blankWriting, sentUploads } from './writing.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import { wholeLetters } from '@/core/wholeLetters.ts'
import { missingFiles } from '@/fields/files.ts'
import { writtenKind } from '@/form/entryKinds.ts'
import { NewEntry, sendOnce } from '@/form/outbox.ts'
import { toast } from '@/platform/index.ts'
import { comment_addNewModule } from '@/services/event/items.ts'

/** What is said about an item or a record, or in answer to another comment. */
export interface Comment extends Writing {
  entry: NewEntry
  objectId: string
  answered?: Entry
}

export const blankComment = (objectId: string, answered?: Entry): Comment => 
  ({ ...blankWriting(), entry: new NewEntry(writtenKind('Comment')), objectId, answered })

/** Null once the user knows why the comment was not posted. */
export async function postComment(comment: Comment): Promise<true | null> {
  const { objectId, answered, pictures, files } = comment
  const text = wholeLetters(comment.text)
  const isEmpty = !text.trim() && !pictures.length && !files.length
  const mistake = isEmpty ? '内容不能为空' : missingFiles([...pictures, ...files])
  if (mistake) return tell(mistake)
  const values = { objectId, content: text, ...sentUploads(comment), ...answered && { parentCommentId: answered.id } }
  const { success, msg } = await sendOnce(comment.entry, { values, words: text }, () =>
    comment_addNewModule('Comment', ...audienceOf(comment), values))
  if (!success) return tell(msg)
  toast(translate('comment.comment'))
  return true
}

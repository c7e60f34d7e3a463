import type { Writing } from './draft.ts'
import type { Entry } from './entries.ts'
import { audienceOf, blankWriting, sentUploads } from './writing.ts'
import { written } from './written.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import { missingFiles } from '@/fields/files.ts'
import { type Attempt, sendOnce } from '@/form/sendOnce.ts'
import { toast } from '@/platform/index.ts'
import { comment_addNewModule } from '@/services/event/items.ts'

interface SentComment {
  objectId: string
  content: string
  photoFileUrl: string
  attachmentFileUrl: string
  parentCommentId?: string
}

const kind = written<SentComment>('Comment', sent => ({ ...sent }))

/** What is said about an item or a record, or in answer to another comment. */
export interface Comment extends Writing, Attempt<SentComment> {
  objectId: string
  answered?: Entry
}

export const blankComment = (objectId: string, answered?: Entry): Comment => ({ ...blankWriting(), objectId, answered })

/** Null once the user knows why the comment was not posted. */
export async function postComment(comment: Comment): Promise<true | null> {
  const { objectId, answered, text, pictures, files } = comment
  const isEmpty = !text.trim() && !pictures.length && !files.length
  const mistake = isEmpty ? '内容不能为空' : missingFiles([...pictures, ...files])
  if (mistake) return tell(mistake)
  const sent = { objectId, content: text, ...sentUploads(comment), parentCommentId: answered?.id }
  const { success, msg } = await sendOnce(comment, kind, sent, () => comment_addNewModule('Comment', ...audienceOf(comment), sent))
  if (!success) return tell(msg)
  toast(translate('comment.comment'))
  return true
}

import type { OpenRecord } from './openRecord.ts'
import { startUpload } from '@/fields/uploads.ts'
import type { PhoneFile } from '@/platform/index.ts'
import { draftAbout, openDraft } from '@/posts/openDraft.ts'
import type { FeedMenu } from '@/services/event/lookups.ts'

type ItemEntity = 'Activity' | 'Approval'
export const isItem = (entity: string): entity is ItemEntity => entity === 'Activity' || entity === 'Approval'

/** `recording` is that of the call that the user writes about. */
export function writeAbout({ entity, id, name, sections }: OpenRecord, item: ItemEntity, menu: FeedMenu, recording?: PhoneFile) {
  const account = sections.flatMap(({ controls }) => controls).findLast(({ to, type, g_fieldValue }) =>
    to === 'Account' && type === 'reference' && g_fieldValue)
  const customer = account && { id: account.g_fieldValue!, name: String(account.g_value) }
  const draft = draftAbout({ entity, id, name, customer }, item, menu)
  // The phone does not tell the size of the file, but the server wants a number.
  if (recording) draft.files = [Object.assign(startUpload({ path: recording.path, size: 1000 }, false), { size: '' })]
  openDraft(draft)
}

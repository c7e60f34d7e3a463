import { findCandidates } from './candidates.ts'
import type { Draft } from './draft.ts'
import { itemType } from './itemType.ts'
import { loadRelationProgress, resetProgress } from './progress.ts'
import type { SentItem } from './sentItem.ts'
import { isLost } from '@/core/request/types.ts'
import { translate } from '@/core/translate.ts'
import { askAt, tellAt } from '@/form/atPage.ts'
import { askPart, type Page, whileLoading } from '@/platform/index.ts'
import { req_GetRelateRecordContentById, req_getRelateRecordList, type RelatedKind } from '@/services/event/lookups.ts'
import type { Named } from '@/utils/choosePeople.ts'

/** Fills in the text that the server keeps beside a related record, and the customer whose record it is. */
export async function completeRelated(draft: Draft) {
  const { related, customer, kind } = draft
  if (!related || related.content) return
  const { success, data } = await req_GetRelateRecordContentById({ relateId: related.id, entity: kind })
  if (!success || draft.related !== related) return
  const { relateRecordContent: content, accountId, accountName } = data
  related.content = accountId ? `${content}|${accountName}` : content
  if (accountId && itemType(draft).takesCustomer && draft.customer === customer) draft.customer = { id: accountId, name: accountName }
}

/**
 * While one person replaced the customer, another may have chosen a record of the former one: the record is taken out then.
 * Answers what to tell the user, an empty text when nothing was taken out, and null when nobody can say now, which they were told.
 */
export async function dropForeign(changes: SentItem, before: Draft, stored: Draft, page?: Page): Promise<string | null> {
  const isMine = 'accountId' in changes
  const theirs = isMine ? 'related' : 'customer'
  const { accountId = stored.customer?.id, relateId = stored.related?.id } = changes
  if (isMine === 'relateId' in changes || stored[theirs]?.id === before[theirs]?.id || !accountId || !relateId) return ''
  const reply = await req_GetRelateRecordContentById({ relateId: String(relateId), entity: stored.kind })
  if (isLost(reply)) return tellAt(page, reply.msg)
  const owner = reply.success && reply.data.accountId
  if (!owner || owner === accountId) return ''
  Object.assign(changes, { relateId: '', relateRecordContent: '' }, 'relateEntityTrackProgress' in changes && { relateEntityTrackProgress: '' })
  return isMine ? '关联客户以您的为准，同事选择的关联业务没有保留' : '关联客户已被同事更换，您选择的关联业务没有保存'
}

type Choice = { record: Named; kind: RelatedKind } | 'none'

async function askRecord({ page }: Draft, title: string, kinds: readonly RelatedKind[]): Promise<Choice | null> {
  const start = await whileLoading('加载中', () => findCandidates(kinds[0]!))
  // If the first kind has no records, another one may have some.
  if (!start || !start.length && kinds.length === 1) return start && tellAt(page, translate('popup.noDataAvailable'))
  return askAt(page, () => askPart<Choice>(() => import('./RecordChoice.vue'), { title, kinds, start }), '')
}

const customers: RelatedKind = {
  id: '', entity: 'Account', entityLabel: '客户', entityId: 'accountId', searchFields: '', showFields: 'accountName',
}

export async function chooseCustomer(draft: Draft) {
  const choice = await askRecord(draft, translate('addCommunal.AssociatedCustomers'), [customers])
  if (choice) draft.customer = choice === 'none' ? undefined : choice.record
}

export async function chooseRelated(draft: Draft) {
  const { success, data: kinds, msg } = await whileLoading('加载中', () => req_getRelateRecordList(draft.kind))
  if (!success || !kinds.length) return tellAt(draft.page, success ? '暂无关联业务' : msg)
  const choice = await askRecord(draft, translate('addCommunal.AssociatedBusiness'), kinds)
  if (!choice) return
  draft.related = choice === 'none' ? undefined : { ...choice.record, content: '' }
  void completeRelated(draft)
  if (draft.kind === 'Approval') return
  return choice === 'none' ? resetProgress(draft) : loadRelationProgress(draft, choice.kind.id)
}

/*
 * Lists what can be done with an open record, and carries out the actions that need no module of
 * their own. Each entry of `recordMenu` pairs a test, `when`, with a `run`, and both get the same
 * open record. Most tests ask for rights through `may`; the others look at the entity, its
 * settings or its state in a pool. Several actions just navigate to a page that does the work,
 * while `push` calls the server from here.
 */
import { builtIn } from '../entity/builtIn.ts'
import type { OpenRecord } from '../page/openRecord.ts'
import { canBeClaimed, claim, isClaimed, moveToPool, release, turnIntoCustomer } from './pools.ts'
import { isUnanswered } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { tellFailureAt, whileLoadingAt } from '@/form/atPage.ts'
import { isUnderWay, underWay } from '@/form/lastAct.ts'
import { navigateTo } from '@/platform/index.ts'
import type { EntityAuthority } from '@/services/universal/entities.ts'
import { pushData } from '@/services/universal/trade.ts'
import { recordChanged } from '@/utils/changes.ts'

export interface RecordAction {
  id: string
  /** The key of its text, or the text itself. */
  label: string
  /**
   * Called with the record as it is now, so it must be cheap and change nothing.
   */
  when(record: OpenRecord): boolean
  run(record: OpenRecord): unknown
}

/**
 * All the named rights are needed. While a record has no `rights`, each lookup gives undefined and
 * the action is not offered.
 */
export const may = (...needed: (keyof EntityAuthority)[]) => ({ rights }: OpenRecord) => needed.every(right => rights?.[right])

/**
 * The entries "freed" and "claim" exclude each other, since `isClaimed` rejects each state that
 * `canBeClaimed` accepts.
 */
export const recordMenu: readonly RecordAction[] = [
  { id: 'assignment', label: 'universal.assignment', when: may('assign'), run: record => handOver(record, 'assignment') },
  { id: 'share', label: 'universal.share', when: may('share'), run: record => handOver(record, 'share') },
  { id: 'delete', label: 'universal.delete', when: may('delete', 'deletePrivilege'), run: askToDelete },
  { id: 'edit', label: 'universal.edit', when: may('update', 'updatePrivilege'), run: record => openForm(record, 'entityId') },
  { id: 'comment', label: '评论', when: ({ setting }) => !!setting?.isUseComment, run: record => { record.sought = '评论' } },
  { id: 'copy', label: '复制', when: may('copyPrivilege', 'create'), run: record => openForm(record, 'copyOf') },
  { id: 'push', label: '推送', when: may('showYongYouSyncBtn'), run: push },
  { id: 'gh', label: 'universal.gh', when: ({ entity }) => !!builtIn(entity).counterpart, run: moveToPool },
  { id: 'tc', label: 'universal.TransferCustomer', when: ({ entity }) => !!builtIn(entity).isPool, run: turnIntoCustomer },
  { id: 'freed', label: 'universal.freed', when: isClaimed, run: release },
  { id: 'claim', label: 'universal.Claim', when: canBeClaimed, run: claim },
]

function handOver({ entity, id, name }: OpenRecord, how: 'assignment' | 'share') {
  // Here `id` carries the kind of handover, "assignment" or "share"; the record's own id travels
  // as `ids`.
  navigateTo({ path: '/views/universal/detail/universal-assignment-share', query: { id: how, entity, ids: id, name } })
}

function askToDelete({ entity, id, name, title }: OpenRecord) {
  // Nothing is deleted yet: the page that opens gets the record's id and a text made of its name
  // and title.
  navigateTo({ path: '/views/universal/detail/_detail/entity-delets', query: { entity, entityId: id, name: `${name} ${title}` } })
}

/**
 * `what` becomes the key of the query: a record "7" is passed as `entityId: "7"` to edit it, and
 * as `copyOf: "7"` to copy it.
 */
function openForm({ entity, id, title, family }: OpenRecord, what: 'entityId' | 'copyOf') {
  // Holds for copying too: while an act on this record is under way, no form opens on it.
  if (isUnderWay({ id })) return tell(underWay)
  navigateTo({ path: family.routes.form, query: { entity, name: title, [what]: id } })
}

function push({ entity, id, page, send }: OpenRecord) {
  return send(async () => {
    const reply = await whileLoadingAt(page, '加载中', () => pushData({ accountIds: id }))
    // Without an answer the push may still have reached the server, so the record is reported as
    // changed then as well. A refusal changed nothing and reports nothing.
    if (reply.success || isUnanswered(reply)) recordChanged({ entity, id, how: 'updated' })
    return reply.success ? '推送成功' : tellFailureAt(page, reply)
  })
}

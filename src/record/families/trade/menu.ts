/*
 * Derives the trade menu from the shared one. Entries are looked up by id in `particular`, which
 * can change an entry, drop it or put others before it. Stock documents lose editing and deleting,
 * and gain voiding and completing where the record's flags allow it.
 */
import { type RecordAction, recordMenu } from '../../menu/index.ts'
import { submitChange } from '../../menu/submitChange.ts'
import type { OpenRecord } from '../../page/openRecord.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { accountStatementToVoid, type Outcome, toVoidComplete } from '@/services/universal/trade.ts'

const statements = ['e__gysdzd', 'e__khdzd']

/** Goods or money have moved with these documents: a wrong one is made void and written anew, not changed. */
const stockDocuments = ['e__rkjl', 'e__ckjl', 'e__cgth', 'e__xsth', 'e__zzd', 'e__cxd', 'e__kctb', 'e__kcpd', ...statements]

export const isStockDocument = ({ entity }: Pick<OpenRecord, 'entity'>) => stockDocuments.includes(entity)

/**
 * For other documents the entry's own condition still decides.
 */
const unlessStock = (entry: RecordAction): RecordAction[] => [{ ...entry, when: record => !isStockDocument(record) && entry.when(record) }]

const toVoid: RecordAction = {
  id: 'tv',
  label: 'universal.toVoid',
  when: record => isStockDocument(record) && record.showToVoid,
  // Statements are stock documents too, so they pass the condition above, but they are voided
  // through a request of their own.
  run: record => settle(record, '作废成功', () => statements.includes(record.entity)
    ? accountStatementToVoid(record.entity, record.id)
    : toVoidComplete('TOVOID', record.entity, record.id)),
}

const confirm: RecordAction = {
  id: 'qr',
  label: 'universal.determine',
  when: record => isStockDocument(record) && record.showConfirmComplete,
  run: record => settle(record, '已完成', () => toVoidComplete('MODFIYSTATUS', record.entity, record.id)),
}

/**
 * A reply may succeed and yet carry `info`; it is then turned into a failure with that text, so
 * that `submitChange` does not receive it as done.
 */
const settle = (record: OpenRecord, done: string, send: () => Promise<ResponseData<Outcome>>) => submitChange(record, async () => {
  const reply = await send()
  return reply.success && reply.data?.info ? reply.setSuccess(false).setMsg(reply.data.info) : reply
}, { done })

const particular: Partial<Record<string, (entry: RecordAction) => RecordAction[]>> = {
  delete: unlessStock,
  edit: unlessStock,
  copy: entry => [{ ...entry, when: ({ entity, rights }) => !!rights?.create && !statements.includes(entity) }],
  push: () => [],
  freed: entry => [toVoid, confirm, entry],
}

/**
 * `??` falls back for ids without a rule, not for an empty array, which is how `push` disappears.
 */
export const tradeMenu: readonly RecordAction[] = recordMenu.flatMap(entry => particular[entry.id]?.(entry) ?? entry)

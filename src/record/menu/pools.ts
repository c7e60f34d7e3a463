/*
 * Moves records into, out of and between the states of a customer pool. `change` turns a request
 * that takes an id into an action on an open record, and `submitChange` does the telling, closing
 * and reporting for all of them.
 */
import type { OpenRecord } from '../page/openRecord.ts'
import { submitChange } from './submitChange.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import { askAt } from '@/form/atPage.ts'
import { actionSheet, modal, whileLoading } from '@/platform/index.ts'
import { req_GetPool, req_retweet } from '@/services/customerGrid.ts'
import { accountPool, pickUp, retweetAccount } from '@/services/universal/trade.ts'

/**
 * The state comes as a number, a text or a boolean, and `includes` compares strictly, so each form
 * is listed.
 */
const unclaimed: unknown[] = [0, '0', '', false, 'false']

/** Only records of a pool have such a state. */
export const canBeClaimed = ({ applyStatus }: OpenRecord) => unclaimed.includes(applyStatus)
/**
 * Both checks are needed: "0" and "false" are truthy texts, while undefined and null are not in
 * the list.
 */
export const isClaimed = ({ applyStatus }: OpenRecord) => !!applyStatus && !unclaimed.includes(applyStatus)

/**
 * Left out, `how` is undefined, and the default of `submitChange`, "updated", applies.
 */
const change = (send: (id: string) => Promise<ResponseData<string>>, how?: 'deleted') =>
  (record: OpenRecord) => submitChange(record, () => send(record.id), {}, how)

export const claim = change(pickUp)
export const release = change(accountPool)
/**
 * Reported as deleted, so that lists drop the record from the pool's rows instead of reading it
 * again.
 */
export const turnIntoCustomer = change(retweetAccount, 'deleted')

/** Any other text of a success says why nothing was moved. */
const moved = '转移成功'

export async function moveToPool(record: OpenRecord) {
  const { success, data: pools, msg } = await whileLoading('加载中', req_GetPool)
  if (!success) return tell(msg)
  if (!pools.length) return tell(translate('popup.noDataAvailable'))
  // Without a choice the index is -1, which finds no pool and ends below. `??` keeps 0, the first
  // pool, a valid choice.
  const pool = pools[await askAt(record.page, () => actionSheet(pools.map(({ name }) => name), translate('universal.gh'))) ?? -1]
  if (!pool || !await modal({ title: '提醒', content: `确定转入${pool.name}公海？` })) return
  await change(async id => {
    const reply = await req_retweet(pool.id, id)
    // A success with another text is turned into a failure, so that `submitChange` tells that text
    // and leaves the page open. An empty text still counts as moved.
    return reply.success && reply.data && reply.data !== moved ? reply.setSuccess(false).setMsg(reply.msg || reply.data) : reply
  })(record)
}

/*
 * Looks up the contact details of one user at a time, through `remember`, which is given the
 * request for a single id.
 */
import { ResponseData } from '@/core/request/types.ts'
import { req_advUniversalRelationsData } from '@/services/universal/lists.ts'
import { remember } from '@/utils/remember.ts'

export type UserCard = Partial<Record<'userName' | 'workPhone' | 'mobilePhone' | 'email' | 'businessUnitId', string>>

/** How colleagues can be reached, by their ids. */
export const { known: userCards, of: userCardOf } = remember<UserCard>(async userId => {
  const fields = 'myAvatar,userName,workPhone,mobilePhone,email,businessUnitId'
  const { success, data, msg, reason } = await req_advUniversalRelationsData('User', fields, 'userId', userId, '', 1)
  // A user without a row gets an empty card, so readers need not expect null. Whether the request
  // succeeded, and why not, is passed on unchanged.
  return Object.assign(new ResponseData<UserCard>(), { success, msg, reason, data: data?.data?.[0] ?? {} })
})

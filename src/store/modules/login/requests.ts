import { appConfig } from '@/core/appConfig.ts'
import { getWXcode } from '@/core/globalData.ts'
import { failedText, failure, type ResponseData } from '@/core/request/types.ts'
import { presentCredentials, signedInUser } from '@/core/session.ts'
import {
  h5_bindAndLogin_mmdl, h5_bindAndLogin_yzmdl, type MessengerIdentity, req_mailBoxLogin, req_mobileAppLogin,
  req_noPasswordlogin, type SignInReply,
} from '@/services/signIn.ts'
import { isMailBoxAvailable, isPhoneAvailable } from '@/utils/tools/checks.ts'

type Reply = Promise<ResponseData<SignInReply>>

/** Without a password the present session's token proves who asks. */
export async function requestByPassword(
  account: string, organization: string, password?: string, identity: MessengerIdentity = {},
): Reply {
  const proof = password === undefined ? ['true', presentCredentials().token] : []
  const secret = password ?? appConfig.passwordFiller
  if (getWXcode()) {
    const user = signedInUser()
    const { CorpId = user?.auth_corpId ?? '', UserId = user?.loginName ?? '' } = identity
    return demandUser(await h5_bindAndLogin_mmdl(account, secret, organization, CorpId, UserId))
  }
  if (isPhoneAvailable(account)) return demandUser(await req_mobileAppLogin(account, secret, organization, ...proof))
  if (isMailBoxAvailable(account)) return demandUser(await req_mailBoxLogin(account, secret, organization, ...proof))
  return failure('refused')
}

export async function requestByCode(
  phone: string, code: string, organization: string, { CorpId = '', UserId = '' }: MessengerIdentity,
): Reply {
  return demandUser(await (getWXcode()
    ? h5_bindAndLogin_yzmdl(phone, code, organization, CorpId, UserId)
    : req_noPasswordlogin(phone, code, organization)))
}

/** An answer that names no user lets nobody in, whatever else it says. */
export const demandUser = <Reply extends SignInReply>(reply: ResponseData<Reply | undefined>): ResponseData<Reply> =>
  reply.success && !reply.data?.userId ? failure('http', failedText) : reply as ResponseData<Reply>

import { forgetRefusedPassword } from './accounts.ts'
import { finishSignIn } from './finishSignIn.ts'
import { useLogin } from './index.ts'
import { requestByPassword, demandUser } from './requests.ts'
import { getWXcode } from '@/core/globalData.ts'
import { failure, type ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import type { UserInfo } from '@/core/userinfo.ts'
import { anewGetUserinfo, type SignInReply } from '@/services/signIn.ts'

/** Gets the signed-in user a new token without asking them. */
export async function renewToken(): Promise<ResponseData> {
  const user = signedInUser()
  if (!user) return failure('refused')
  const reply = await askForToken(user)
  if (!reply.success) return reply
  const somebodyElse = reply.data.userId !== user.userId || reply.data.oid !== user.oid
  if (!isPresent(user) || somebodyElse) return failure('refused')
  finishSignIn(reply.data, { silent: true })
  return reply
}

/** False once the user signed out, or in again, while the server was asked. */
const isPresent = ({ loginToken }: UserInfo) => signedInUser()?.loginToken === loginToken

async function askForToken(user: UserInfo): Promise<ResponseData<SignInReply>> {
  if (getWXcode()) {
    if (!user.loginName || !user.oid) return failure('refused', '系统id或者账号名为空，请退出重新进！')
    return demandUser(await anewGetUserinfo(user.loginName, user.oid))
  }
  const last = storage.get('cache_loginParams')
  if (storage.get('loginMode') === 'message') return requestByPassword(user.mobilePhone, user.oid)
  if (last && last.userpass) {
    const reply = await requestByPassword(last.username, user.oid, last.userpass)
    if (reply.reason === 'refused' && isPresent(user)) forgetAccount(last.username)
    return reply
  }
  return failure('refused')
}

function forgetAccount(username: string) {
  forgetRefusedPassword(username)
  useLogin().DATA_SELECT({ name: '', pass: '', organization_id: '' })
}

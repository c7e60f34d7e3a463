import { ref } from 'vue'
import { finishSignIn } from './finishSignIn.ts'
import { demandUser } from './requests.ts'
import { communalModalBox, saveWXcode } from '@/core/globalData.ts'
import { resumeSession, signedInUser } from '@/core/session.ts'
import { notice } from '@/platform/index.ts'
import { h5_getLoginInfo, type MessengerIdentity, type SignInReply } from '@/services/signIn.ts'

/** The way in for users whom the enterprise messenger sends. */
export function useMessengerSignIn() {
  /** Who the user is in the messenger, when it sent somebody unknown: the next sign-in binds the two. */
  const enterpriseInfo = ref<MessengerIdentity>({})

  /** Anybody can send an address with a code: whoever is signed in stays so, unless they agree to change. */
  async function isBindingEnterpriseWeChat({ code, isSkip }: { code: string; isSkip: boolean }): Promise<true | null> {
    const { success, data, msg } = demandUser(await h5_getLoginInfo(code))
    const present = resumeSession() ? signedInUser() : undefined
    if (!success) {
      enterpriseInfo.value = !present && data || {}
      void (enterpriseInfo.value.UserId ? askToBind(enterpriseInfo.value.UserId) : notice(msg || '调用接口失败，跳转登录'))
      return null
    }
    if (present && (present.userId !== data.userId || present.oid !== data.oid)) {
      void askToChange(data)
      return null
    }
    saveWXcode()
    finishSignIn(data, { openHome: isSkip })
    return true
  }

  async function askToChange(user: SignInReply) {
    const agreed = await communalModalBox({ content: `此链接会退出当前账号，以“${user.userName}”（${user.oName}）登录，继续吗？` })
    if (!agreed) return
    saveWXcode()
    finishSignIn(user, { openHome: true })
  }

  /** From then on, whoever has that messenger account gets in. */
  async function askToBind(account: string) {
    const agreed = await communalModalBox({
      content: `登录后，企业微信账号“${account}”可以直接进入您的账号。绑定吗？`, confirmText: '绑定', cancelText: '不绑定',
    })
    if (agreed) return
    enterpriseInfo.value = {}
    saveWXcode(false)
  }

  return { enterpriseInfo, isBindingEnterpriseWeChat }
}

/** The code that the messenger opened this client with. It works once, so it does not stay in the address. */
export function takeMessengerCode(): string | null {
  const [page = '', pairs] = location.hash.split(/\?(.*)/s)
  const places = [new URLSearchParams(location.search), new URLSearchParams(pairs)]
  const place = places.find(query => query.get('type') === 'qyWeChat' && query.get('code'))
  if (!place) return null
  const code = place.get('code')
  for (const name of ['type', 'code', 'state']) place.delete(name)
  const [search, query] = places.map(each => each.size ? `?${each}` : '')
  history.replaceState(history.state, '', `${location.pathname}${search}${page}${page && query}`)
  return code
}

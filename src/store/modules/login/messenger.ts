import { ref } from 'vue'
import { finishSignIn } from './finishSignIn.ts'
import { demandUser } from './requests.ts'
import { appConfig } from '@/core/appConfig.ts'
import { saveWXcode } from '@/core/globalData.ts'
import { clearDate } from '@/core/session.ts'
import { currentPage, notice, reLaunch } from '@/platform/index.ts'
import { h5_getLoginInfo, type MessengerIdentity } from '@/services/signIn.ts'

/** The way in for users whom the enterprise messenger sends. */
export function useMessengerSignIn() {
  /** Who the user is in the messenger, when it sent somebody unknown: the next sign-in binds the two. */
  const enterpriseInfo = ref<MessengerIdentity>({})

  async function isBindingEnterpriseWeChat({ code, isSkip }: { code: string; isSkip: boolean }): Promise<true | null> {
    saveWXcode()
    const { success, data, msg } = demandUser(await h5_getLoginInfo(code))
    if (success) {
      finishSignIn(data, { openHome: isSkip })
      return true
    }
    clearDate()
    enterpriseInfo.value = data ?? {}
    void notice(msg || '调用接口失败，跳转登录').then(() => {
      if (currentPage.value?.route.path !== appConfig.signInPage) reLaunch({ path: appConfig.signInPage })
    })
    return null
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

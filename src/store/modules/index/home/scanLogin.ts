import { ref } from 'vue'
import { appConfig } from '@/core/appConfig.ts'
import { liesOn } from '@/core/request/address.ts'
import { onSessionReset, presentCredentials, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tellAt } from '@/form/atPage.ts'
import { type Page, send } from '@/platform/index.ts'

const failedText = '扫码登录失败...'

interface ScanLogin {
  /** What the scanned code names; later steps go on where the first one went. */
  url?: string
  state?: 'confirm' | 'accomplish'
  uid?: string
}

/** Signs the user in at the desktop, whose code was scanned. */
export function useScanLogin() {
  const login_url = ref('')
  onSessionReset(() => { login_url.value = '' })

  /** Takes the next step of the sign-in; null when the user was told that it cannot be done. */
  async function AJAX_SCAN_LOGIN({ url, state, uid = '' }: ScanLogin, page?: Page): Promise<true | null> {
    const { address: server, token } = presentCredentials()
    const domainUrl = storage.get('domain_list') ?? ''
    // The token opens everything that the user may see: it goes to their own server only.
    if (url) login_url.value = [server, domainUrl].some(own => liesOn(url, own)) ? `${url}&loginToken=${token}` : ''
    if (!login_url.value) return tellAt(page, failedText)
    const user = signedInUser()
    const identity = { userId: user?.userId ?? '', oid: user?.oid ?? '', domainUrl }
    const { status, data } = await send({
      url: login_url.value,
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ state: state ?? '', uid, ...state === 'accomplish' && identity }),
      timeout: appConfig.timeouts.request,
    })
    if (status !== 200 || typeof data !== 'object') return tellAt(page, failedText)
    return (data as { error_code?: number | string } | null)?.error_code ? tellAt(page, '二维码过期,请重新扫码。') : true
  }

  return { AJAX_SCAN_LOGIN }
}

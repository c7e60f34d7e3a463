import { keepSession } from '@/core/session.ts'
import { onEvent } from '@/platform/index.ts'
import { useLogin } from '@/store/modules/login/index.ts'
import { renewToken } from '@/store/modules/login/renewal.ts'

// What signing in and out needs from areas that know nothing of one another.

export function connectAccount() {
  keepSession({
    renew: renewToken,
    signOut: async credentials => (await import('@/store/modules/my/index.ts')).useMy().USER_EXIT(credentials),
    forgetPassword: () => void (useLogin().password = ''),
  })
  onEvent('signedIn', prepareHome)
}

/** What the first pages want to have; they open without waiting for it. */
async function prepareHome() {
  void useLogin().cacheMoneyFields()
  const { useIndexHome } = await import('@/store/modules/index/home/index.ts')
  await useIndexHome().GET_PANEL_LIST()
}

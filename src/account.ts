import { keepSession } from '@/core/session.ts'
import { onEvent } from '@/platform/index.ts'
import { useLogin } from '@/store/modules/login/index.ts'
import { renewToken } from '@/store/modules/login/renewal.ts'
import { useLoginUser } from '@/store/modules/loginUser/index.ts'

// What signing in and out needs from areas that know nothing of one another.

export function connectAccount() {
  keepSession({
    renew: renewToken,
    signOut: async credentials => (await import('@/store/modules/my/index.ts')).useMy().USER_EXIT(credentials),
    forgetPassword: () => void (useLogin().password = ''),
  })
  onEvent('signedIn', () => { useLoginUser().arranged = prepareHome() })
}

/** What the first pages want to have; they open without waiting for it. */
async function prepareHome() {
  void useLogin().cacheMoneyFields()
  const [{ useMy }, { useIndexEdit }] =
    await Promise.all([import('@/store/modules/my/index.ts'), import('@/store/modules/index/edit/index.ts')])
  const edit = useIndexEdit()
  edit.state_type = 'index'
  edit.MONEY_DEFAULT()
  await useMy().GET_CONFIGURATION_INFO({ confType: 'appHome', confEntity: '' })
  await useMy().getHomeLayout(0)
}

import { useLoginUser } from '../loginUser/index.ts'
import { CACHE_USERS, MEMORY_PASS } from './accounts.ts'
import { BINDING_CID } from './push.ts'
import { appConfig } from '@/core/appConfig.ts'
import { presentCredentials, resetCaches } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import type { SignInParameters, UserInfo } from '@/core/userinfo.ts'
import { emitEvent, reLaunch } from '@/platform/index.ts'
import type { SignInReply } from '@/services/signIn.ts'

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    /** Somebody signed in; the first pages are about to open for them. */
    signedIn: void
    /** The signed-in user's record is a new one while the pages stay; the home tab asks for its data again. */
    update: void
  }
}

interface SignInKind {
  /** How the session can be renewed: with the remembered password, or with its own last token. */
  mode?: 'password' | 'message'
  /** The user goes on working: no page changes, nothing loads beside. */
  silent?: boolean
  /** What the next sign-in starts with; absent after sign-ins without a password. */
  remember?: SignInParameters
  openHome?: boolean
}

/** The one way in: whoever the server let in becomes the signed-in user. */
export function finishSignIn(reply: SignInReply, { mode, silent, remember, openHome }: SignInKind) {
  const user: UserInfo = {
    ...reply,
    serviceurl: reply.serviceurl || `${presentCredentials().address}/`,
    isOpenConferenceCenter: reply.isOpenConferenceCenter === 'true',
  }
  const loginUser = useLoginUser()
  const last = loginUser.userinfo
  if (last?.userId !== user.userId || last.oid !== user.oid) resetCaches()

  storage.set('userinfo', user)
  storage.set('organizationId', user.oid)
  // Desktops whose code is scanned are signed in there. The user may have changed the company without the sign-in form.
  const organization = storage.get('organization')?.find(entry => entry.organization_id === user.oid)
  storage.set('domain_list', organization?.domain_list || user.serviceurl)
  if (mode) storage.set('loginMode', mode)
  loginUser.SAVE_USERINFO(user)
  if (remember) {
    MEMORY_PASS(remember)
    CACHE_USERS(remember)
  }
  void BINDING_CID()
  if (!silent) emitEvent('signedIn')
  if (openHome) reLaunch({ path: appConfig.entryPage })
  else emitEvent('update')
}

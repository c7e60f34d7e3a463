import type { AppMenuItem } from './menu.ts'
import { createStorage } from '@/platform/index.ts'
import type { RememberedAccount, SignInParameters, UserInfo } from './userinfo.ts'

export interface StoredValues {
  userinfo: UserInfo
  /** The last sign-in by password; false when its password was refused. */
  cache_loginParams: SignInParameters | false
  user_list: RememberedAccount[]
  loginMode: 'password' | 'message'
  organizationId: string
  domain_list: string
  clientInfo: { clientid: string }
  is_consent: boolean
  isEnterpriseWX: boolean | string
  'app-theme': string
  gtheme: 'theme-dark' | 'theme-default'
  count: { needCount: number | string; workCount: number | string }
  /** Every app of every group; other pages find the label of an entity here. */
  allAppList: AppMenuItem[]
  isRefresh: { home: 0 | 1; news: 0 | 1 }
  // Options that the settings page writes.
  AddressBook: boolean
  soundRecordingStatus: 0 | 1
  /** A call's follow-up is saved without asking. */
  auto_save: boolean
  intervalTime: number
  /** Recordings lie where HarmonyOS keeps them. */
  isSelectCall: boolean
  /** Write paths since the last time that watched reads went past the caches. */
  url_list: string[]
  /** The messenger's key to what it encrypts for this user. */
  sessionKey: string
}

export const storage = createStorage<StoredValues>({
  secret: ['userinfo', 'cache_loginParams', 'user_list', 'sessionKey', 'waitingCalls', 'sentEntries'],
  shared: ['sentEntries'],
})

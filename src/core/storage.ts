import { createStorage } from '@/platform/index.ts'
import type { UserInfo } from './userinfo.ts'

/** Everything that the client keeps on the phone. */
export interface StoredValues {
  userinfo: UserInfo
  loginMode: 'password' | 'message'
  /** True once the sign-in page was reached without a new sign-in. */
  loginTimes: boolean
  organization: string
  organizationId: string
  domain_list: string
  clientInfo: { clientid?: string }
  isEnterpriseWX: boolean | string
  'app-theme': string
  gtheme: 'theme-dark' | 'theme-default'
  count: Record<string, number>
  allAppList: unknown
  network: boolean
  /** Write paths since the last time that watched reads went past the caches. */
  url_list: string[]
}

export const storage = createStorage<StoredValues>({ secret: ['userinfo'] })

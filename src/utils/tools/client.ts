import { appConfig } from '@/core/appConfig.ts'
import { storage } from '@/core/storage.ts'
import { isOnline, phoneModel } from '@/platform/index.ts'

/** The phone's model, as sign-in reports it. */
export const phoneSystem = () => phoneModel() ?? 'TIVAPP_xx'

export const appVersion = (): string => appConfig.version

/** False only when the phone says that there is no network. */
export const getNetworkType = () => Promise.resolve(isOnline())

export const isQDM = () => ['VOR', 'QDM'].includes(storage.get('userinfo')?.versionSystem ?? '')

/*
 * Reads the phone model, the app version and the stored user's system; without a `userinfo` both
 * system checks are false.
 */
import { appConfig } from '@/core/appConfig.ts'
import { storage } from '@/core/storage.ts'
import { phoneModel } from '@/platform/index.ts'

export const phoneSystem = () => phoneModel() ?? 'TIVAPP_xx'

export const appVersion = (): string => appConfig.version

export const isQDM = () => ['VOR', 'QDM'].includes(storage.get('userinfo')?.versionSystem ?? '')

export const keepsBooks = () => ['LST', 'VOR', 'QDM'].includes(storage.get('userinfo')?.versionSystem ?? '')

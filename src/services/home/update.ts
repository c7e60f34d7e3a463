import { appupdate, type AppUpdate } from './workbench.ts'
import { company } from '@/core/company.ts'
import { signedInUser } from '@/core/session.ts'
import { appVersion } from '@/utils/tools/client.ts'
import type { UpdatePackage } from '@/utils/updateInstaller.ts'

/** Asks for a newer version of this client; each product and generation has a channel of its own. */
export function lookForUpdate() {
  const product = company.isLst ? 'LST' : 'TIV'
  const isFifth = signedInUser()?.serviceurl.includes('v5')
  return appupdate(appVersion(), isFifth ? `v5${product}` : product)
}

export const packageOf = ({ state, wgtUrl, apkUrl, updateContent, newVersion }: AppUpdate): UpdatePackage => ({
  downloadurl_sign: (state === 2 ? wgtUrl : apkUrl) ?? '',
  versionInfo: updateContent,
  versionName: newVersion,
})

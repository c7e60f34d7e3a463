import { modal, openOutside } from '@/platform/index.ts'

export interface UpdatePackage {
  downloadurl_sign: string
  versionInfo: string
  versionName: string
  updateType?: 'forcibly'
}

/** The phone fetches and installs the new version: what comes from outside is never run in here. */
export async function check({ downloadurl_sign, versionInfo, versionName, updateType }: UpdatePackage) {
  const accepted = await modal({
    title: `发现新版本 ${versionName}`,
    content: versionInfo,
    showCancel: updateType !== 'forcibly',
    confirmText: '立即更新',
    cancelText: '以后再说',
  })
  if (accepted) openOutside(downloadurl_sign)
}

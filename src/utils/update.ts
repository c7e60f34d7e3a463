import { modal, openOutside } from '@/platform/index.ts'

export interface AppUpdate {
  /** The address of the package. */
  downloadurl_sign: string
  /** What is new. */
  versionInfo: string
  versionName: string
  /** A forced update cannot be put off. */
  updateType?: 'forcibly' | (string & {})
}

/** Shows what a new version brings, and opens its address. */
export async function check({ downloadurl_sign, versionInfo, versionName, updateType }: AppUpdate) {
  const accepted = await modal({
    title: `发现新版本 ${versionName}`,
    content: versionInfo,
    confirmText: '立即更新',
    cancelText: '稍后再说',
    showCancel: updateType !== 'forcibly',
  })
  if (accepted) openOutside(downloadurl_sign)
}

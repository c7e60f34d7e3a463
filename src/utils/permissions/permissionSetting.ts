import { gotoAppPermissionSetting, offerSettings } from './index.ts'
import { thePhone, toast } from '@/platform/index.ts'

export const skipApplicationMessage = gotoAppPermissionSetting

/**
 * Asks for several permissions at once, by their full names, as reading calls and recordings needs them; true when all
 * are granted.
 */
export async function cachingOperations({ jurisdiction }: { jurisdiction: readonly string[] }): Promise<boolean> {
  const phone = thePhone()
  const answers = await phone?.askPermissions(jurisdiction).catch(() => []) ?? []
  if (answers.includes('refusedForEver')) {
    void offerSettings('提醒', '读取手机存储权限和获取通话状态权限未开启', '去开启')
  } else if (answers.includes('refused')) {
    toast('权限被临时拒绝')
    setTimeout(skipApplicationMessage, 1000)
  }
  return answers.length > 0 && answers.every(answer => answer === 'granted')
}

import { createApp } from 'vue'
import { explanations } from './explanations.ts'
import PermissionExplanation from './PermissionExplanation.vue'
import { modal, type PermissionAnswer, thePhone } from '@/platform/index.ts'

/** Granted, refused this time, refused for ever. */
export type PermissionResult = 1 | 0 | -1

const results: Record<PermissionAnswer, PermissionResult> = { granted: 1, refused: 0, refusedForEver: -1 }

/** If the phone need not ask, it answers sooner than this, and no explanation flashes up. */
const explanationDelay = 500

const granted = new Set<string>()

/** Asks for a permission by its short name, such as "CAMERA". A browser asks by itself when the ability is used. */
export async function requestPermissions(name: string): Promise<PermissionResult> {
  const phone = thePhone()
  if (!phone) return 1

  const closeExplanation = granted.has(name) ? undefined : explain(name)
  const [answer] = await phone.askPermissions([fullName(name)]).catch(() => [])
  closeExplanation?.()

  const result = results[answer ?? 'refusedForEver']
  if (result === 1) granted.add(name)
  else granted.delete(name)
  if (result === -1) void offerSettings('提示', '操作权限已被拒绝，请手动前往设置', '立即设置')
  return result
}

const fullName = (name: string) => name.includes('android.permission') ? name : `android.permission.${name}`

function explain(name: string): () => void {
  const explanation = explanations[name]
  if (!explanation) return () => {}
  const layer = document.createElement('div')
  const app = createApp(PermissionExplanation, { explanation })
  const timer = setTimeout(() => {
    document.querySelector('#phone')?.append(layer)
    app.mount(layer)
  }, explanationDelay)
  return () => {
    clearTimeout(timer)
    if (!layer.isConnected) return
    app.unmount()
    layer.remove()
  }
}

export async function offerSettings(title: string, content: string, confirmText: string) {
  if (await modal({ title, content, confirmText })) gotoAppPermissionSetting()
}

export const gotoAppPermissionSetting = () => thePhone()?.openAppSettings()

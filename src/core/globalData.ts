import { storage } from './storage.ts'
import { modal, systemName } from '@/platform/index.ts'

/** Marks that one page sets; the page shown next reads and clears them. */
export const globalData = {
  isLoad: false,
}

// Whether the client runs inside the enterprise messenger, and signs its users in through it.

export const saveWXcode = (mode: boolean | string = true) => storage.set('isEnterpriseWX', mode)

export const getWXcode = (): boolean => String(storage.get('isEnterpriseWX')) === 'true'

export const getSuffix = ({ path }: { path: string }) => path.slice(path.lastIndexOf('/') + 1)

export interface ModalBox {
  title?: string
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  confirmCallback?: () => void
  cancelCallback?: () => void
}

/** The client's question to the user. Returns whether the user confirmed, after the callback has run. */
export async function communalModalBox(box: ModalBox): Promise<boolean> {
  const { title = '提醒', content = '', showCancel = true, confirmText = '确认', cancelText = '取消' } = box
  const confirmed = await modal({
    title,
    content,
    showCancel,
    cancelText,
    confirmText: systemName() === 'android' && !showCancel ? '确认' : confirmText,
  })
  if (confirmed) box.confirmCallback?.()
  else box.cancelCallback?.()
  return confirmed
}

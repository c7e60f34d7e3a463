import type { SaveCheck } from './saveForm.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { toast } from '@/platform/index.ts'

export const hasLines: SaveCheck = async (_draft, { lines }) =>
  !lines.isDemanded || lines.list.length > 0 || refuse('明细条数不能为空')

export const hasChanges: SaveCheck = async ({ changes }) => {
  if (Object.keys(changes).length) return true
  toast('没有任何修改')
  return false
}

export function refuse(title: string): false {
  void communalModalBox({ title, showCancel: false })
  return false
}

import type { Ref } from 'vue'
import { communalModalBox } from '@/core/globalData.ts'
import { navigateBack, onBackPress, usePage } from '@/platform/index.ts'

/** Whoever goes back is asked first, as long as `asks` says that something would get lost. */
export function askBeforeLeaving(asks: (by: Parameters<Parameters<typeof onBackPress>[0]>[0]) => boolean, isBusy: Readonly<Ref<boolean>>) {
  const page = usePage()
  onBackPress(by => {
    if (!asks(by)) return false
    // What is on its way to the server cannot be held back.
    if (!isBusy.value) void communalModalBox({ title: '温馨提示', content: '返回后信息不保存' }).then(leaves => leaves && page.visible && navigateBack())
    return true
  })
}

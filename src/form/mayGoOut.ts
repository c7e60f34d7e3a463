import type { Form } from './form.ts'
import { communalModalBox } from '@/core/globalData.ts'

/** What the user is asked before a form is saved, whichever it is. */
export async function mayGoOut(form: Form): Promise<boolean> {
  // Contact and prices may still be those of another customer. Where no answer ever comes, the user has to get on all the same.
  const chosen = form.outdated()
  return !chosen.length || communalModalBox({
    title: `“${chosen.join('、')}”相关内容未更新`,
    content: '没有收到服务器的答复。返回后再试时会重新获取。',
    confirmText: '仍然继续',
    cancelText: '返回',
  })
}

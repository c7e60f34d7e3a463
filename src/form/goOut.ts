import { askAt } from './atPage.ts'
import type { Form } from './form.ts'
import { communalModalBox } from '@/core/globalData.ts'

/**
 * Saves what a form holds, whichever it is. From here until the server has answered, nobody changes that: it would look saved.
 * Whoever has forgotten something finds that before, and keeps their keyboard.
 */
export async function goOut<Saved>(form: Form, save: () => Promise<Saved | null>): Promise<Saved | null> {
  let saved: Saved | null = null
  form.isOut = true
  try {
    // The user may have typed while questions of the form were answered.
    form.leaveField()
    await form.answered()
    saved = form.isGone ? null : await save()
    return saved
  } finally {
    // What is saved stays as it is until its page closes.
    form.isOut = !!saved
  }
}

/** What the user is asked before a form is saved. */
export async function mayGoOut(form: Form): Promise<boolean> {
  // Contact and prices may still be those of another customer. Where no answer ever comes, the user has to get on all the same.
  const chosen = form.outdated()
  return !chosen.length || !!await askAt(form.page, () => communalModalBox({
    title: `“${chosen.join('、')}”相关内容未更新`,
    content: '没有收到服务器的答复。返回后再试时会重新获取。',
    confirmText: '仍然继续',
    cancelText: '返回',
  }))
}

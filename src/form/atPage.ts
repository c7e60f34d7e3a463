import { watch } from 'vue'
import { communalModalBox } from '@/core/globalData.ts'
import { doubtText, isUnanswered, type ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { countAsTold, isAnswering, notice, type Page, whileLoading, withdrawQuestions } from '@/platform/index.ts'

/*
 * On a slow network, people go on while something is being saved: they go back, or open another page. What concerns a page is
 * said and asked there, and nowhere else. Without a page, it is said where the user is.
 */

export const isThere = (page?: Page) => page?.visible !== false

/** What could not be said on its page: whoever sends from there says it in the end, with the name of what was sent. */
const unsaid = new WeakMap<Page, string[]>()

function keepBack(page: Page, text: string) {
  countAsTold()
  if (text) unsaid.set(page, [...unsaid.get(page) ?? [], text])
}

export function takeUnsaid(page: Page): string[] {
  const texts = unsaid.get(page) ?? []
  unsaid.delete(page)
  return texts
}

/** Tells the user why an operation ends here; it returns null, or false, when that is done. */
export function tellAt(page: Page | undefined, text: string, duration?: number): null {
  if (isThere(page)) return tell(text, duration)
  keepBack(page!, text)
  return null
}

/** For what the user has to read. */
export async function noticeAt(page: Page | undefined, content: string, title?: string): Promise<void> {
  if (!isThere(page)) keepBack(page!, [title, content].filter(Boolean).join('，'))
  else if (title) await communalModalBox({ title, content, showCancel: false })
  else await notice(content)
}

/** Some changes add up if they are made twice: without an answer, whoever tries again is asked to look first. */
export function tellFailureAt(page: Page | undefined, reply: ResponseData): null {
  if (!isUnanswered(reply)) return tellAt(page, reply.msg)
  void noticeAt(page, doubtText(reply))
  return null
}

/** The indicator covers neither another page nor the question whether to leave this one. */
export const whileLoadingAt = <Result>(page: Page | undefined, message: string, work: () => Promise<Result>) =>
  isThere(page) && !isAnswering() ? whileLoading(message, work) : work()

/** Asks once the user is there. Null when they have closed the page; they then read `left` in the end. */
export async function askAt<Answer>(
  page: Page | undefined, question: () => Promise<Answer | null>, left = '需要您确认，没有提交',
): Promise<Answer | null> {
  if (!page) return question()
  while (page.opened) {
    if (page.visible) {
      const stop = watch(() => page.visible, withdrawQuestions, { flush: 'sync' })
      const answer = await question()
      stop()
      if (page.visible) return answer
    } else {
      await new Promise(resolve => watch([() => page.visible, () => page.opened], resolve, { once: true }))
    }
  }
  keepBack(page, left)
  return null
}

import { isThere, noticeAt, tellAt, tellFailureAt } from './atPage.ts'
import type { EntryKind } from './entryKinds.ts'
import type { SentContent } from './sameContent.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { isUnanswered, type ResponseData, whyNot } from '@/core/request/types.ts'
import { wholeLetters } from '@/core/wholeLetters.ts'
import { countAsTold, emitEvent, isAnswering, isAtText, notice, type Page, pause, toast } from '@/platform/index.ts'

/* What users read, and are asked, about entries whose answers got lost. */

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    /** The user wants to see what is stored. */
    entryWanted: { entity: string; id: string }
  }
}

export const changedSince = '之前提交的内容已经保存，请再次提交此后的修改'
export const unreadable = '内容已经保存，但暂时无法读取，请稍后再试'

export const nameOf = ({ words }: Pick<SentContent, 'words'>) => words ? `“${wholeLetters(words.slice(0, 40))}”` : '刚才的内容'

/** Looking may take long: meanwhile, the user can go on with the form. */
export function tellLooking(form: { page?: Page; isOut?: boolean }) {
  form.isOut = false
  // It also takes the place of the loading indicator.
  if (isThere(form.page)) toast('没有收到服务器的答复，正在核对是否已经保存', 3000)
  // Who has left reads what became of it, and nothing before.
  else countAsTold()
}

/** What can become of a decision: it counts, did not arrive, or somebody else was faster. Null when nobody can say. */
export type Outcome = true | false | 'elsewhere' | null

/**
 * After a decision that got no clear yes: asks until the server says what became of it. Null once its user has read that it does
 * not count, or that nobody knows.
 */
export async function findOutcome<Data>(
  { page, name, reply }: { page?: Page; name: string; reply: ResponseData },
  ask: () => Promise<ResponseData<Data>>,
  judge: (data: Data) => Outcome | Promise<Outcome>,
): Promise<true | 'elsewhere' | null> {
  if (isUnanswered(reply)) tellLooking({ page })
  const { success, isBlank, data } = await answerTo(ask)
  const outcome = success && !isBlank ? await judge(data) : null
  if (outcome) return outcome
  const isMissing = outcome === false && isUnanswered(reply)
  return isMissing ? tellAt(page, `${name}没有生效${whyNot(reply, '请再试一次')}`) : tellFailureAt(page, reply)
}

/** Tells the user about something that is stored, and shows it if they want that. */
export async function tellStored({ entity, hasPage }: EntryKind, id = '', content: string) {
  if (!id || !hasPage) await notice(content)
  else if (await communalModalBox({ content, confirmText: '查看', cancelText: '知道了' })) emitEvent('entryWanted', { entity, id })
}

/** What was typed after it went out is not saved with it, and cannot be saved here any more. */
export async function tellUnsaved(page: Page | undefined, kind: EntryKind, id?: string, unsaved = '此后的修改没有保存') {
  if (isThere(page)) await tellStored(kind, id, `之前提交的内容已经保存，${unsaved}`)
  else await noticeAt(page, unsaved)
}

/** News shall not take a half-typed word, nor the place of a question: whoever types the same again is asked first. */
export async function untilIdle() {
  for (let idle = 0; idle < 3; idle++) {
    await pause(500)
    if (isAtText() || isAnswering()) idle = 0
  }
}

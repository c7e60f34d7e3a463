import { computed, ref, watch } from 'vue'
import { takeUnsaid } from './atPage.ts'
import { nameOf, untilIdle } from './entryNews.ts'
import { askBeforeLeaving, type Way } from './leaving.ts'
import { type NewEntry, outbox } from './outbox.ts'
import { rememberUser } from '@/core/session.ts'
import { closePage, isAnswering, isAtText, keepPage, notice, onceShown, pause, toast, usePage } from '@/platform/index.ts'
import { useBusy } from '@/utils/busy.ts'

interface Sending<Result, Values extends unknown[]> {
  /** Null while something is left to do, and the user knows what. It tells and asks with `tellAt`, `noticeAt` and `askAt`. */
  send(...values: Values): Promise<Result | null>
  /** By which the user knows it again, wherever they are by then. Without this, it is the title of the page. */
  words?(...values: Values): string
  /** The new record that this may make. Whoever closes the client too soon reads at the next start that it was not saved. */
  makes?(): NewEntry | undefined
  /** Whether something would be lost if the user left now. */
  asks?(by: Way): boolean
  /** What the user reads once it is done. Without this, the page shows it, and whoever has left it reads that it is done. */
  done?(result: Result): string
  /** In milliseconds: for so long they read that on the page. */
  stays?: number
  /** In milliseconds: for so long, a tick says the same at a glance. It covers more of the page than words alone. */
  ticks?: number
  /** What the page does then. Without this, it closes. */
  next?(result: Result): void
}

/** A network that has come back may bring several answers at once. Each is there for as long as it takes to read. */
let told = Promise.resolve()
function tellInTurn(text: string) {
  told = told.then(() => {
    toast(text)
    return pause(1500)
  })
}

/**
 * For pages that send something. It goes out complete and ends, wherever its user is by then: the page with its form stays until
 * that is so, out of sight if it was closed. What needs the user waits for them there.
 *
 * `submit` does nothing while it `isBusy`: what goes out has to be `inert` until then, or whoever changes it believes that saved.
 */
export function useSending<Result, Values extends unknown[] = []>(
  { send, words, makes, asks = () => false, done, stays = 0, ticks = 0, next }: Sending<Result, Values>,
) {
  const page = usePage()
  const isDone = ref(false)

  const { isBusy, run } = useBusy(async (...values: Values) => {
    // Whoever comes back to a page that is done sees it close, and does not send it twice.
    if (isDone.value) return
    // What else could not be said there is not why this one fails.
    takeUnsaid(page)
    const isSameUser = rememberUser()
    const entry = makes?.()
    entry?.keep(words?.(...values))
    const result = await send(...values)
    if (!isSameUser()) return
    entry?.keep()
    isDone.value = !!result
    await tellOutcome(result ? done?.(result) : null, values, isSameUser)
    if (!result) return
    onceShown(page, () => {
      // It may stay, to send something else.
      isDone.value = false
      if (next) next(result)
      else closePage(page)
    })
  })

  /** Null while something is left to do. */
  async function tellOutcome(success: string | null | undefined, values: Values, isSameUser: () => boolean) {
    const unsaid = takeUnsaid(page)
    if (page.visible) {
      if (unsaid.length) void notice(unsaid.join('\n'))
      if (!success) return
      if (ticks) toast(success, ticks, 'success')
      else toast(success)
      return pause(stays)
    }
    const entry = [...outbox].find(each => each.page === page && each.isFollowed() && (each.isLate || each.id !== undefined))
    const isLeft = success === null
    // Who has something left to do, or had reason to worry, can open the entry from what `follow` tells them.
    if (entry && (!isLeft || unsaid.length)) entry.content.next = unsaid.join('。')
    if (entry && (entry.isLate || isLeft || unsaid.length)) return
    entry?.finish()
    // Beside a name, a bare “成功” does not say of what.
    const outcome = isLeft ? '提交时遇到问题' : success?.replace(/^成功$/, '提交成功') ?? '已完成'
    if (!unsaid.length && (isLeft || !outcome)) return
    const name = nameOf({ words: words?.(...values) || page.bar.title })
    if (!unsaid.length) return tellInTurn(`${name}${outcome}`)
    const isNamed = unsaid.some(text => text.startsWith(name))
    const news = [...isNamed ? [] : [`${name}${outcome}`], ...unsaid].join('：')
    // They may type for long, and then close the client.
    if (isAtText() || isAnswering()) tellInTurn(news)
    await untilIdle()
    if (isSameUser()) void notice(news)
  }

  // In WebKit, keys would still write into a field that has become `inert`. Whoever has forgotten something is told at once, and
  // keeps their keyboard.
  watch(isBusy, () => requestAnimationFrame(() => {
    const field = document.activeElement as HTMLElement | null
    if (field?.closest('[inert]')) field.blur()
  }))

  // What is done may stay on the page for a moment, to be read.
  askBeforeLeaving(by => !isDone.value && asks(by), computed(() => isBusy.value && !isDone.value))
  return { isBusy, submit: (...values: Values) => keepPage(page, run(...values)) }
}

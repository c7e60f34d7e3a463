import { type Component, defineAsyncComponent, ref } from 'vue'
import { isAtWork, rememberPage } from './pages/stack.ts'
import { modal } from './questions/dialogs.ts'
import { ask, isAsking, questionThatSays } from './questions/questions.ts'
import { isServed, restart } from './restart.ts'
import { hideLoading, networkText, showLoading, toast } from './toast.ts'

/** In milliseconds; after that, the user sees that something is on its way. */
const patience = 300

/**
 * Loads a part of the client that was not needed before. Null when it did not come: the user was told, and may try again.
 * Nobody waits for a part with `isAwaited: false`, so nothing covers the page meanwhile.
 */
export async function loadPart<T>(load: () => Promise<T>, { isAwaited = true } = {}): Promise<T | null> {
  let isTold = false
  const waiting = isAwaited && setTimeout(() => {
    isTold = true
    showLoading()
  }, patience)
  try {
    return await load()
  } catch (error) {
    console.error('A part of the client did not load', error)
    return await loadAgain(load, isAwaited)
  } finally {
    if (waiting) clearTimeout(waiting)
    if (isTold) hideLoading()
  }
}

/** If the server answers, only what it lacks fails again: it has a newer client with other files. */
async function loadAgain<T>(load: () => Promise<T>, isAwaited: boolean): Promise<T | null> {
  if (!await isServed()) {
    if (!document.hidden || isAtWork()) toast(networkText)
    return null
  }
  return load().catch(() => {
    void offerRestart(isAwaited)
    return null
  })
}

const missingText = '部分功能没有加载成功，重新加载后才能使用'

/** Whether the user is on the page where they last read that. If they go on there, what it loads by itself asks no more. */
let wasOffered = () => false

async function offerRestart(isAwaited: boolean) {
  if (questionThatSays(missingText) || !isAwaited && wasOffered()) return
  wasOffered = rememberPage()
  if (await modal({ title: '温馨提示', content: missingText, confirmText: '重新加载', cancelText: '以后再说' })) await restart()
}

/**
 * Asks the user with a component that is loaded when it is first needed. Null when they gave up, or it did not come; also for
 * the second of two quick taps, as the question is open already, and for who has gone on meanwhile.
 */
export async function askPart<Answer>(load: () => Promise<{ default: Component }>, props: object): Promise<Answer | null> {
  const isStillHere = rememberPage()
  const part = await loadPart(load)
  return part && isStillHere() && !isAsking(part.default) ? ask<Answer>(part.default, props) : null
}

/** A panel that is loaded when it is first opened. From then on it stays on the page, so that it can slide in and out. */
export function usePanel<Panel extends Component>(load: () => Promise<{ default: Panel }>) {
  const shown = ref<boolean>()
  const open = async () => {
    if (await loadPart(load)) shown.value = true
  }
  return { Panel: defineAsyncComponent(load), shown, open }
}

import { shallowReactive } from 'vue'
import type { ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import { toast } from '@/platform/index.ts'

export interface Answer<T> {
  data?: T
  /** Why there is none. */
  failure?: string
}

/**
 * What the server said, each answer under its own question. A known one stays while the same is asked anew. `read` finds
 * nothing in a reply that lacks what it is for.
 */
export function createAnswers<Reply, T>(
  ask: (question: string) => Promise<ResponseData<Reply>>, read: (reply: Reply | null) => T | undefined,
) {
  const answers = shallowReactive<Record<string, Answer<T>>>({})
  const turns = new Map<string, symbol>()

  async function load(question: string): Promise<true | null> {
    const mine = Symbol(question)
    turns.set(question, mine)
    if (answers[question]?.failure) delete answers[question]
    const reply = await ask(question)
    if (turns.get(question) !== mine) return null
    const data = reply.success ? read(reply.data) : undefined
    const failure = reply.msg || '没有加载成功'
    if (data) answers[question] = { data }
    else if (answers[question]) toast(reply.success ? failure : reply.msg)
    else answers[question] = { failure }
    return data ? true : null
  }

  onSessionReset(() => {
    turns.clear()
    for (const question of Object.keys(answers)) delete answers[question]
  })

  return { answers, load }
}

import { shallowReactive, watch } from 'vue'
import type { ResponseData } from '@/core/request/types.ts'

/**
 * The answer to a card's question. It stays until a newer one comes; without its record, a card asks nothing. `kept` is an
 * earlier answer to the same question.
 */
export function useAnswer<Question extends unknown[], Answer>(
  question: () => Question | 'coming' | 'missing', ask: (...question: Question) => Promise<ResponseData<Answer>>, reloads: () => number,
  kept: () => Answer | null = () => null,
) {
  const state = shallowReactive({ answer: null as Answer | null, waits: false, failed: false, msg: '', load })
  let turn = 0

  async function load() {
    const mine = ++turn
    const asked = question()
    state.waits = !state.answer && asked !== 'missing'
    if (typeof asked === 'string') return
    const { success, data, reason, msg } = await ask(...asked)
    if (mine !== turn) return
    // The user was told that there is no network, and what they saw is as good as before.
    const keeps = state.answer && (reason === 'offline' || reason === 'timeout')
    Object.assign(state, { waits: false, failed: !success && !keeps, msg })
    if (!keeps) state.answer = success ? data : null
  }

  watch(() => JSON.stringify(question()), () => {
    Object.assign(state, { answer: kept(), failed: false })
    void load()
  }, { immediate: true })
  watch(reloads, load)

  return state
}

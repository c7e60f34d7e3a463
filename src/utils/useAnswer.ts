import { shallowReactive, watch } from 'vue'
import type { ResponseData } from '@/core/request/types.ts'

/**
 * The answer to what a card asks, which stays while the same is asked anew. Without its record a card asks nothing.
 * `kept` is an earlier answer to the same question, which stands until there is a newer one.
 */
export function useAnswer<Question extends unknown[], Answer>(
  question: () => Question | 'coming' | 'missing', ask: (...question: Question) => Promise<ResponseData<Answer>>, reloads: () => number,
  kept: () => Answer | null = () => null,
) {
  const state = shallowReactive({ answer: null as Answer | null, waits: false, failed: false, load })
  let turn = 0

  async function load() {
    const mine = ++turn
    const asked = question()
    state.waits = !state.answer && asked !== 'missing'
    if (typeof asked === 'string') return
    const { success, data, reason } = await ask(...asked)
    if (mine !== turn) return
    // Without a network the user was told so, and what they saw is as good as before.
    const keeps = state.answer && (reason === 'offline' || reason === 'timeout')
    Object.assign(state, { waits: false, failed: !success && !keeps })
    if (!keeps) state.answer = success ? data : null
  }

  watch(() => JSON.stringify(question()), () => {
    Object.assign(state, { answer: kept(), failed: false })
    void load()
  }, { immediate: true })
  watch(reloads, load)

  return state
}

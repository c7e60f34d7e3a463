import { shallowReactive, watch } from 'vue'
import { failUnforeseen } from '@/core/request/gwRequest.ts'
import { failure, ResponseData } from '@/core/request/types.ts'

/** `ask` may tell the user itself why there is no answer, and resolves null then. */
type Found<Answer> = Promise<ResponseData<Answer> | Answer | null>

/**
 * What a page, or a part of one, asks for: at once and by `load`, unless `when` says otherwise. An answer stays until a newer one
 * comes; until the first is there, `BaseWait` or `PullList` shows what became of the question.
 */
export function useAnswer<Answer>(
  ask: () => Found<Answer> | 'coming' | 'missing', when: (load: () => void) => unknown = load => load(),
) {
  const state = shallowReactive({ answer: undefined as Answer | undefined, loading: null as 'first' | null, failed: false, msg: '', load })
  let turn = 0

  async function load() {
    const mine = ++turn
    const asked = ask()
    Object.assign(state, { loading: asked === 'missing' ? null : 'first', failed: false })
    if (typeof asked === 'string') return
    const found = await asked.catch(failUnforeseen<Answer>)
    if (mine !== turn) return
    const { success, data, reason, msg } = found instanceof ResponseData ? found
      : found === null ? failure<Answer>('offline') : new ResponseData<Answer>().setData(found)
    // The user was told why, and what they saw is as good as before.
    const keeps = state.answer && (reason === 'offline' || reason === 'timeout')
    Object.assign(state, { loading: null, failed: !success && !keeps, msg })
    if (!keeps) state.answer = success ? data : undefined
  }

  when(load)
  return state
}

/** The answer to a question that changes; without its record, a card asks nothing. `kept` is an earlier answer to the same question. */
export function useAnswerTo<Question extends unknown[], Answer>(
  question: () => Question | 'coming' | 'missing', ask: (...question: Question) => Found<Answer>,
  reloads: () => number, kept: () => Answer | undefined = () => undefined,
) {
  const asked = useAnswer(() => {
    const present = question()
    return typeof present === 'string' ? present : ask(...present)
  }, () => {})
  // A question that changes while it is to be asked anew is asked once.
  watch([() => JSON.stringify(question()), reloads], ([present], [last]) => {
    if (present !== last) asked.answer = kept()
    void asked.load()
  }, { immediate: true })
  return asked
}

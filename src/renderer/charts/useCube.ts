import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { type CubeMaterial, cubeOf, type CubeQuestion, enteredIn } from './cube.ts'
import { useDrawnForm } from '../drawnForm.ts'
import type { ResponseData } from '@/core/request/types.ts'

/**
 * Asks what a chart shows: at the start, and whenever the form holds something else for its filter. The newest answer
 * wins; until it is there, nothing of another question is shown. A text in place of an answer says why there is none.
 */
export function useCube<Answer>(material: CubeMaterial, ask: (question: CubeQuestion) => Promise<ResponseData<Answer>> | string) {
  const form = useDrawnForm()
  const answer = shallowRef<Answer>()
  /** Why there is none. */
  const failure = ref('')
  let turn = 0
  onScopeDispose(() => { turn = Infinity })

  async function load() {
    const mine = ++turn
    answer.value = undefined
    failure.value = ''
    const question = await cubeOf(form, material)
    const reply = typeof question === 'string' ? question : await ask(question)
    if (mine !== turn) return
    if (typeof reply === 'string') failure.value = reply
    else if (reply.success) answer.value = reply.data
    else failure.value = reply.msg
  }

  watch(() => enteredIn(form, material), load)
  void load()
  return { answer, failure, load }
}

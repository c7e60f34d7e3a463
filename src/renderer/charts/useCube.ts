import { watch } from 'vue'
import { type CubeMaterial, cubeOf, type CubeQuestion, enteredIn } from './cube.ts'
import { useDrawnForm } from '../drawnForm.ts'
import { failure, type ResponseData } from '@/core/request/types.ts'
import { useAnswer } from '@/utils/useAnswer.ts'

/**
 * Asks what a chart shows: at the start, and whenever the form holds something else for its filter. The newest answer
 * wins; until it is there, nothing of another question is shown. A text in place of an answer says why there is none.
 */
export function useCube<Answer>(material: CubeMaterial, ask: (question: CubeQuestion) => Promise<ResponseData<Answer>> | string) {
  const form = useDrawnForm()
  const cube = useAnswer(async () => {
    const question = await cubeOf(form, material)
    const reply = typeof question === 'string' ? question : await ask(question)
    return typeof reply === 'string' ? failure<Answer>('refused', reply) : reply
  })

  function restart() {
    cube.answer = undefined
    void cube.load()
  }

  watch(() => enteredIn(form, material), restart)
  return { cube, restart }
}

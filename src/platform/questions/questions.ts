import { type Component, markRaw, shallowReactive } from 'vue'
import { openLayer } from '../pages/layers.ts'

export interface Question {
  key: number
  component: Component
  props: object
  open: boolean
  answer: (value?: unknown) => void
  answered: Promise<unknown>
}

export const questions = shallowReactive<Question[]>([])

export const questionThatSays = (content: string) =>
  questions.find(({ open, props }) => open && 'content' in props && props.content === content)

/** Whether a question is open, whatever it asks. */
export const isAnswering = () => questions.some(({ open }) => open)

export const isAsking = (component: Component) => questions.some(question => question.open && question.component === component)

/** Muted while the client leaves for the sign-in page: what went wrong on a page does not matter there. */
export const notices = { muted: false }

let lastKey = 0

/** The component gets `props` and `open`, and emits `answer`; going back answers with null. */
export function ask<Answer>(component: Component, props: object): Promise<Answer | null> {
  if (notices.muted) return Promise.resolve(null)
  let settle: (value: unknown) => void
  const question: Question = shallowReactive({
    key: ++lastKey,
    component: markRaw(component),
    props,
    open: true,
    answer(value: unknown = null) {
      if (!question.open) return
      question.open = false
      endLayer()
      settle(value)
    },
    answered: new Promise(resolve => { settle = resolve }),
  })
  const endLayer = openLayer(() => question.answer())
  questions.push(question)
  return question.answered as Promise<Answer | null>
}

/** Closes all that is open, as if the user had gone back. */
export function withdrawQuestions() {
  for (const question of [...questions]) question.answer()
}

export const forget = (question: Question) => void questions.splice(questions.indexOf(question), 1)

import { type Component, markRaw, shallowReactive } from 'vue'
import { openLayer } from '../pages/layers.ts'

/** A component that lies over the page until the user has answered. */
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

export const isAsking = (component: Component) => questions.some(question => question.open && question.component === component)

/** While the client leaves for the sign-in page, pages have nothing to say any more. */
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

/** Nobody answers any more: what is open closes as if the user had gone back. */
export function withdrawQuestions() {
  for (const question of [...questions]) question.answer()
}

export const forget = (question: Question) => void questions.splice(questions.indexOf(question), 1)
